#include "quellin/cloud/RequestFactory.h"

#include "quellin/cloud/RequestException.h"

namespace quellin::cloud {

RequestFactory::RequestFactory(const RuntimeSettings& settings, bool useWebSocket)
    : settings_(settings),
      useWebSocket_(useWebSocket),
      webSocket_(std::make_shared<WebSocketManager>(settings, idSource_)) {
  if (useWebSocket && !settings.runtimeKey.empty()) webSocket_->Connect();
}

void RequestFactory::Dispose() {
  webSocket_->Dispose();
}

bool RequestFactory::IsReady() const {
  return !useWebSocket_ || webSocket_->IsConnected() || webSocket_->IsBlocked();
}

engine::Task<std::string> RequestFactory::SendRequest(Request request) {
  std::erase_if(reads_,
                [&](const auto& read) { return throttle.RequestCooldown(read.first, "GET") <= 0; });
  if (throttle.HandleTooManyRequests(request.Path(), request.method)) {
    return AnswerTooEarly(std::move(request));
  }
  const auto answer = Send(request);
  if (request.method == "GET") reads_[request.Path()] = {request.sessionToken, answer};
  return answer;
}

engine::Task<std::string> RequestFactory::AnswerTooEarly(Request request) {
  const auto read = request.method == "GET" ? reads_.find(request.Path()) : reads_.end();
  if (read != reads_.end() && read->second.sessionToken == request.sessionToken) {
    const auto answer = read->second.answer;
    if (answer.Status() != engine::TaskStatus::Failed) co_return co_await answer;
  }
  throw RequestException(
      ErrorCode::TooManyRequests, 0,
      TextOf("Too many '", request.name, "' requests. Please try again in a moment."));
}

engine::Task<std::string> RequestFactory::Send(Request request) {
  const auto self = shared_from_this();
  if (request.bypassesSocket || !webSocket_->IsEnabled() || webSocket_->IsBlocked()) {
    co_return co_await request.Execute(settings_, idSource_->Next());
  }
  const auto [statusCode, body, requestId] = co_await webSocket_->SendRequest(request);
  if (statusCode == WebSocketManager::kTooLong) {
    co_return co_await request.Execute(settings_, idSource_->Next());
  }
  if (IsSuccess(statusCode)) co_return body;

  const auto reason = RequestException::TryParse(body, statusCode);
  const auto failure = reason ? *reason : RequestException(statusCode, "Request failure");
  Log::GetLogger<RequestFactory>().Warning(log::Warning::RuntimeResponseFailed,
                                           {{"requestID", requestId},
                                            {"path", request.basePath},
                                            {"method", request.method},
                                            {"statusCode", statusCode},
                                            {"message", failure.what()},
                                            {"errorCode", failure.errorCode}});
  throw failure;
}

engine::Task<> RequestFactory::WaitForCooldown(std::string path, std::string method,
                                               engine::CancelToken cancel) {
  const auto self = shared_from_this();
  while (const double left = throttle.RequestCooldown(path, method)) {
    co_await engine::RealDelay(left, cancel);
  }
  cancel.ThrowIfCancelled();
}

}  // namespace quellin::cloud
