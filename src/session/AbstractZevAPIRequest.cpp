/*
 * Carries out web requests and reports how they ended. The public senders build a request and
 * start a routine for it; that routine awaits the shared standard one, which logs and tells the
 * host page of a failure, and then raises the one event that fits the result.
 */
#include "session/AbstractZevAPIRequest.h"

#include "session/BaseZevApiRequest.h"
#include "session/PlainRequests.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::session {

using engine::WebRequest;
using engine::WebResult;

engine::Routine AbstractZevAPIRequest::WebRequest_StandardRoutine(WebRequest request) {
  co_await SendAndLog(request);
  if (request.Result() == WebResult::Success) co_return;
  ZevWebGLBrige::DispatchEngineCustomEvent("HTTPError", request.Error());
}

void AbstractZevAPIRequest::SendPostRequest(const std::string& path, const engine::WebForm& form) {
  StartRoutine(RequestRoutine(WebRequest("POST", UrlOf(path), form)));
}

void AbstractZevAPIRequest::SendGetRequest(const std::string& path) {
  WebRequest request("GET", UrlOf(path));
  AddBearer(request);
  StartRoutine(RequestRoutine(request));
}

std::string AbstractZevAPIRequest::UrlOf(const std::string& path) const {
  // The slash is added here, so a path comes without one in front: "quiz" becomes base + "/quiz".
  return (baseUrl_.empty() ? ApiUrl("") : baseUrl_) + '/' + path;
}

engine::Routine AbstractZevAPIRequest::RequestRoutine(WebRequest request) {
  // The request is passed by value, yet its result is read here afterwards: copies share one
  // state.
  co_await WebRequest_StandardRoutine(request);
  switch (request.Result()) {
    case WebResult::Success:
      onSuccess.Raise(request.Body());
      break;
    case WebResult::ConnectionError:
      onConnectionError.Raise(request.Error());
      break;
    case WebResult::ProtocolError:
      onProtocolError.Raise(request.Error());
      break;
    default:
      onDataProcessingError.Raise(request.Error());
  }
}

}  // namespace zevrin::session
