#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/platform/CommandLine.h"

namespace quellin::periphery::server {

/// What the cloud tells a game server on its command line. What is missing or cannot be read is
/// none, or 0.
struct CommandLineArguments {
  using Options = std::map<std::string, std::optional<std::string>>;

  /// Throws std::invalid_argument when an option is given twice.
  explicit CommandLineArguments(
      const std::vector<std::string>& arguments = engine::CommandLine::All());

  /// Whatever begins with "-" is an option, a negative number too; what follows it is its value.
  static Options GetArgumentsDictionary(const std::vector<std::string>& arguments);

  Options args;  // all of them
  std::uint16_t gamePort = 0;
  std::uint16_t apiPort = 0;  // for its HttpServer
  std::optional<std::string> playApiEndpoint;
  std::optional<std::string> region;
  std::optional<std::string> authToken;
  std::optional<std::string> stateFile;
  std::optional<std::string> id;
  std::optional<std::string> tag;
  std::optional<std::map<std::string, std::string>> kv;  // that it was deployed with
};

}  // namespace quellin::periphery::server
