/*
 * Turns the command line into a map of options and then picks the known ones out of it into typed
 * fields. The map is built first, in the initializer, because each field is looked up in it. A
 * port or key-value text that cannot be read costs only its own field, while a repeated option
 * throws and no object comes about.
 */
#include "quellin/periphery/server/CommandLineArguments.h"

#include <stdexcept>

#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::periphery::server {
namespace {

using KeyValues = std::map<std::string, std::string>;

bool IsOption(const std::string& argument) {
  return argument.starts_with('-');
}

// No value is treated as empty text, which is no number, so it gives 0 just as 70000 does, which
// is beyond 16 bits.
std::uint16_t PortIn(const std::optional<std::string>& value) {
  return engine::ParseNumber<std::uint16_t>(value.value_or("")).value_or(0);
}

std::optional<KeyValues> KeyValuesIn(const std::optional<std::string>& value) {
  try {
    const auto json = value ? engine::FromBase64(*value) : std::nullopt;
    // Thrown inside the try so that a missing value, bad Base64 and bad JSON all end in the same
    // log entry.
    if (!json) throw std::invalid_argument("expected Base64");
    return QuellinJson::DeserializeObject<KeyValues>(*json);
  } catch (const std::exception& problem) {
    Log::GetLogger<CommandLineArguments>().Error(log::Error::RuntimeCloudCLIFailedToParseKV,
                                                 {{"exception:", problem}});
    return std::nullopt;
  }
}

}  // namespace

CommandLineArguments::CommandLineArguments(const std::vector<std::string>& arguments)
    : args(GetArgumentsDictionary(arguments)) {
  const auto valueOf = [this](const std::string& option) {
    return args.contains(option) ? args.at(option) : std::nullopt;
  };
  gamePort = PortIn(valueOf("--quellin-game-port"));
  apiPort = PortIn(valueOf("--quellin-api-port"));
  playApiEndpoint = valueOf("--quellin-play-api-endpoint");
  region = valueOf("--quellin-region");
  authToken = valueOf("--quellin-auth-token");
  stateFile = valueOf("--quellin-state-file");
  id = valueOf("--quellin-id");
  tag = valueOf("--quellin-tag");
  // Looked up with find() rather than valueOf(), which gives none both for an absent option and
  // for one without a value. Here only the second is an error to be logged.
  if (const auto given = args.find("--quellin-kv"); given != args.end()) {
    kv = KeyValuesIn(given->second);
  }
}

CommandLineArguments::Options CommandLineArguments::GetArgumentsDictionary(
    const std::vector<std::string>& arguments) {
  Options options;
  for (std::size_t i = 0; i < arguments.size(); ++i) {
    if (!IsOption(arguments[i])) continue;
    const auto [option, isNew] = options.try_emplace(arguments[i]);
    if (!isNew) throw std::invalid_argument("The option " + arguments[i] + " is given twice");
    // The index need not skip the value: it has no leading "-", so the next round passes over it
    // like a stray word.
    if (i + 1 < arguments.size() && !IsOption(arguments[i + 1])) option->second = arguments[i + 1];
  }
  return options;
}

}  // namespace quellin::periphery::server
