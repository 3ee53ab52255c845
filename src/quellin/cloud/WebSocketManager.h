#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/loop/Task.h"
#include "engine/web/WebSocket.h"
#include "quellin/cloud/Request.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RequestIdSource.h"
#include "quellin/foundation/Signal.h"

namespace quellin::cloud {

enum class WebSocketEvent { Connected, Disconnected, ConnectionError, ParametersNotValid };

/// The web socket that a client and the cloud keep open. Requests, their answers and what the cloud
/// says unasked share it. When it ends it is opened again, after longer and longer pauses where
/// that fails.
///
/// A frame is a line of JSON that tells what it is about, and behind it the body.
class WebSocketManager : public std::enable_shared_from_this<WebSocketManager> {
 public:
  /// The settings must outlive it.
  WebSocketManager(const RuntimeSettings& settings, std::shared_ptr<RequestIdSource> idSource);

  /// Opens the socket and keeps it open until one of the two below.
  void Connect();
  void Disconnect();
  void Dispose();

  bool IsConnected() const;

  /// Whether requests have to go over HTTPS: somebody on the way lets no web sockets through, an
  /// answer that was too long has ended the last one, or nobody answers there any more.
  bool IsBlocked() const { return isBlocked_; }

  /// False once the cloud does not know this project or its schema: no further attempt is made.
  bool IsEnabled() const { return isEnabled_; }

  /// What happens to the socket, and how to tell people.
  Signal<WebSocketEvent, const std::string&> OnEvent;

  /// What the cloud says unasked on a path: the body.
  Signal<const std::string&>& Pushes(const std::string& path) { return pushes_[path]; }
  /// What it says unasked on no path.
  Signal<const std::string&> OnReceive;
  /// The cloud's time as its last frame told it; 0 if that did not.
  std::int64_t ServerTimestamp() const { return serverTimestamp_; }

  static constexpr int kTooLong = 413;
  struct Answer {
    // As of HTTP; 503 when the request could not be sent, 408 without an answer, kTooLong when a
    // message that may have been the answer was, and the request can be repeated.
    int statusCode;
    std::string body;
    std::string requestId;
  };
  /// Never fails. Cancelled by Dispose().
  engine::Task<Answer> SendRequest(const Request& request);

 private:
  struct Call;
  struct Ending {  // of one connection
    bool wasOpen = false;
    std::optional<engine::WebSocketFault> fault;
    std::string text;
  };

  engine::Task<> KeepConnected();
  engine::Task<Ending> ConnectOnce();
  engine::Task<> ConsiderFault(Ending ending);
  std::string Address() const;
  void GiveUpRepeatableCalls();
  void Receive(std::string_view frame);

  const RuntimeSettings& settings_;
  const std::shared_ptr<RequestIdSource> idSource_;
  const Logger logger_ = Log::GetLogger<WebSocketManager>();
  std::unique_ptr<engine::WebSocket> socket_;
  engine::TaskSource<Ending> ended_;          // of the present connection
  std::vector<std::shared_ptr<Call>> calls_;  // in the order sent
  std::map<std::string, Signal<const std::string&>> pushes_;
  std::string resumeId_;  // with which the cloud goes on where a connection broke off
  double backoff_ = 1.05;
  double lastHeard_ = 0;
  std::int64_t serverTimestamp_ = 0;
  bool isEnabled_ = false;
  bool isKeepingConnected_ = false;
  bool isBlocked_ = false;
};

}  // namespace quellin::cloud
