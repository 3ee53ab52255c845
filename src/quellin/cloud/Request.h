#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/loop/Task.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::cloud {

/// Something that is asked of the cloud. In a coroutine make it before the line with "co_await":
/// g++ 12 copies braced values wrongly there.
struct Request {
  std::string name;    // for people: "CloudRoomsService.CreateRoom"
  std::string method;  // of HTTP
  std::string basePath;
  std::string pathParams;  // what follows the base path; may hold secrets, so no log line has it
  std::optional<std::string> body;  // over a web socket none is "{}", and an empty one stays empty
  std::string sessionToken;         // of whoever asks
  /// Besides the usual ones, or in their place.
  std::vector<std::pair<std::string, std::string>> headers;
  /// Asking twice does no harm, as for every GET: when an answer is too long for the web socket,
  /// which ends with it, what was under way is asked for again over HTTPS.
  bool canRepeat = false;
  /// Over HTTPS in any case: the web socket is another player's by now.
  bool bypassesSocket = false;

  std::string Path() const { return basePath + pathParams; }

  /// Asks over HTTPS. Fails with a RequestException, which is logged unless silence is wanted.
  engine::Task<std::string> Execute(const RuntimeSettings& settings, std::string requestId,
                                    bool silenceWarning = false) const;

  /// Asks a replication server of this machine or network, which has an interface of its own.
  static engine::Task<std::string> ExecuteCustom(const RuntimeSettings& settings,
                                                 std::string_view endpoint, std::string_view path,
                                                 std::string method, std::string body = {});
};

/// What the program calls itself before the cloud.
std::string ClientVersion(const RuntimeSettings& settings);

constexpr bool IsSuccess(int httpStatusCode) {
  return httpStatusCode >= 200 && httpStatusCode < 300;
}

inline constexpr const char* RequestIDHeader = "X-Quellin-Request-ID";
inline constexpr const char* SessionTokenHeader = "X-Quellin-Play-Session";

}  // namespace quellin::cloud
