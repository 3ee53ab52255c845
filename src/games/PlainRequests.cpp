/*
 * Builds requests that carry the user's bearer token, logs their outcome, and lets a component run
 * one request at a time. A derived class asks MayStart, builds its request and hands it to Start;
 * CarryOut then waits for the answer and calls either Succeed or Fail.
 */
#include "games/PlainRequests.h"

#include "engine/core/Console.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::games {

using engine::LogInfo;
using engine::WebRequest;

WebRequest BearerGet(std::string url) {
  WebRequest request("GET", std::move(url));
  session::AddBearer(request);
  return request;
}

WebRequest BearerPost(std::string url, const engine::Json& body) {
  WebRequest request("POST", std::move(url));
  session::AddBearer(request);
  request.SetBody(WriteJson(body), "application/json");
  return request;
}

std::string PartnerUrl(std::string_view path) {
  return session::Environment::Instance().Current().brinElApiURL + std::string(path);
}

void LogAnswer(const WebRequest& request) {
  LogInfo("-------------------------------");
  LogInfo(ToText(request.Result()));
  LogInfo(request.Body());
  LogInfo("-------------------------------");
}

// Logs the body as well as the error, as the server may explain there what went wrong.
void LogFailure(const WebRequest& request) {
  LogInfo("-------------error------------------");
  LogInfo(request.Error());
  LogInfo(request.Body());
}

bool SingleRequest::MayStart(std::string_view operation) const {
  if (!running_.IsRunning()) return true;
  engine::LogWarning(std::string(operation) + " already in progress!", this);
  return false;
}

// Doesn't check for a running request itself, so callers must ask MayStart first. The request is
// moved into the routine, which keeps it alive until the outcome has been handled.
void SingleRequest::Start(WebRequest request) {
  running_ = StartRoutine(CarryOut(std::move(request)));
}

engine::Routine SingleRequest::CarryOut(WebRequest request) {
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  running_ = {};  // who hears of the outcome may ask again
  if (request.Result() == engine::WebResult::Success) {
    Succeed(request);
  } else {
    Fail(request);
  }
}

}  // namespace zevrin::games
