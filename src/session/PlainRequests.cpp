#include "session/PlainRequests.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/web/Address.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"
#include "session/Toast.h"
#include "session/ZevLogin.h"

namespace zevrin::session {

using engine::LogInfo;
using engine::WebRequest;

namespace {

constexpr double kTimeLimit = 60;  // seconds, where nothing else ends a request

}  // namespace

WebRequest BearerGet(std::string url) {
  WebRequest request("GET", std::move(url));
  AddBearer(request);
  AddLanguage(request);
  return request;
}

WebRequest BearerPost(std::string url, const engine::WebForm& form, SpacesMay spaces) {
  WebRequest request("POST", std::move(url), form);
  AddBearer(request, spaces);
  AddLanguage(request);
  return request;
}

WebRequest BearerPostJson(std::string url, const engine::Json& body, SpacesMay spaces) {
  WebRequest request("POST", std::move(url));
  AddBearer(request, spaces);
  AddLanguage(request);
  request.SetBody(WriteJson(body), "application/json");
  return request;
}

engine::Routine SendAndLog(WebRequest request) {
  request.Send();
  co_await request.Completion();
  if (HasSucceeded(request)) co_return;
  ZevLogin::DoubtToken(request);
  NoteFailure(Outcome::Of(request), std::string(engine::WithoutQuery(request.Address())) + ": " +
                                        ToText(request.Result()) + ": " + request.Error());
}

engine::Json ObjectIn(const WebRequest& request) {
  try {
    auto answer = engine::ParseJson(request.Body());
    return answer.IsObject() ? answer : engine::Json();
  } catch (const engine::JsonError&) {
    return {};
  }
}

engine::RunningRoutine StartLasting(WebRequest request, engine::Routine routine) {
  request.SetTimeout(kTimeLimit);
  return StartLasting(std::move(routine));
}

engine::RunningRoutine StartLasting(engine::Routine routine) {
  static engine::Ref<engine::SceneObject> runner;
  if (!runner) {
    const engine::Acting program(engine::Actor::Program);  // a space's would end with the visit
    runner = &engine::SceneObject::Make("Lasting requests");
    runner->KeepAcrossScenes();
  }
  return runner->GetTransform().StartRoutine(std::move(routine));
}

void LogAnswer(const WebRequest& request) {
  LogInfo("-------------------------------");
  LogInfo(ToText(request.Result()));
  LogInfo(request.Body());
  LogInfo("-------------------------------");
}

void LogFailure(const WebRequest& request) {
  LogInfo("-------------error------------------");
  LogInfo(request.Error());
  LogInfo(request.Body());
}

bool SingleRequest::MayStart(std::string_view operation) const {
  if (!IsBusy()) return true;
  engine::LogWarning(std::string(operation) + " already in progress!", this);
  return false;
}

void SingleRequest::Start(WebRequest request) {
  request.SetTimeout(kTimeLimit);
  running_ = StartRoutine(CarryOut(std::move(request)));
}

engine::Routine SingleRequest::CarryOut(WebRequest request) {
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  End(request, HasSucceeded(request));
}

void SingleRequest::End(const WebRequest& request, bool hasSucceeded) {
  running_ = {};  // who hears of the outcome may ask again
  if (hasSucceeded) {
    Succeed(request);
  } else {
    Fail(request);
  }
}

}  // namespace zevrin::session
