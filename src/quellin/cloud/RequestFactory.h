#pragma once
#include <map>
#include <memory>
#include <string>

#include "engine/loop/Task.h"
#include "quellin/cloud/Request.h"
#include "quellin/cloud/RequestThrottle.h"
#include "quellin/cloud/WebSocketManager.h"

namespace quellin::cloud {

/// The way on which all services of a client reach the cloud: over its web socket, or over HTTPS
/// where there is none, where somebody blocks it, and for answers that are too long for it. Main
/// thread only.
class RequestFactory : public std::enable_shared_from_this<RequestFactory> {
 public:
  /// The settings must outlive it. Begins to connect at once.
  RequestFactory(const RuntimeSettings& settings, bool useWebSocket);
  ~RequestFactory() { Dispose(); }
  RequestFactory(const RequestFactory&) = delete;
  RequestFactory& operator=(const RequestFactory&) = delete;

  /// Closes the web socket. Requests that wait for an answer are cancelled.
  void Dispose();

  /// Whether requests can go out now.
  bool IsReady() const;
  /// Whether there is a web socket to wait for.
  bool CanConnectWebSocket() const { return webSocket_->IsEnabled(); }

  /// The answer's body. Fails with a RequestException.
  ///
  /// The same path and method can be used once in a while only. When it is too early, a GET
  /// shares the answer of the one before it, if that was the same player's and has not failed. All
  /// others fail with TooManyRequests.
  engine::Task<std::string> SendRequest(Request request);

  const RuntimeSettings& Settings() const { return settings_; }
  RequestThrottle throttle;
  /// Ends when the throttle would let such a request pass.
  engine::Task<> WaitForCooldown(std::string path, std::string method,
                                 engine::CancelToken cancel = {});

  Signal<WebSocketEvent, const std::string&>& OnWebSocketEvent() { return webSocket_->OnEvent; }

  /// What the cloud says unasked on a path, such as "/connection/closed".
  Signal<const std::string&>& Pushes(const std::string& path) { return webSocket_->Pushes(path); }

 private:
  struct Read {
    std::string sessionToken;
    engine::Task<std::string> answer;
  };

  engine::Task<std::string> AnswerTooEarly(Request request);
  engine::Task<std::string> Send(Request request);

  const RuntimeSettings& settings_;
  const bool useWebSocket_;
  const std::shared_ptr<RequestIdSource> idSource_ = std::make_shared<RequestIdSource>();
  const std::shared_ptr<WebSocketManager> webSocket_;
  std::map<std::string, Read> reads_;  // each GET that has not cooled down, by path
};

}  // namespace quellin::cloud
