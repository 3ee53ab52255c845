#include "session/RequestSender.h"

#include "engine/core/Acting.h"
#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/web/Address.h"
#include "session/CommonClock.h"
#include "session/Order.h"
#include "session/PlainRequests.h"
#include "session/Reading.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::session {

using engine::WebResult;

void RequestSender::Send() {
  if (std::string reason; !CanBeSent(reason)) {
    return engine::LogWarning(engine::Format("{0} Request can't be sent: {1}", Describe(), reason),
                              this);
  }
  onSend.Raise();
  Start(CreateRequest());
}

bool RequestSender::CanBeSent(std::string& reasonAgainst) const {
  if (!worksWhileHidden && !Owner().IsActiveInHierarchy()) {
    reasonAgainst = Owner().Describe() + " is not active";
  } else if (!IsEnabled()) {
    reasonAgainst = engine::NameOf(typeid(*this)) + " is not enabled";
  }
  return reasonAgainst.empty();
}

void RequestSender::Start(engine::WebRequest request) {
  if (IsBusy() && IsQueued()) {
    next_ = request;
    return;
  }
  if (IsBusy() && !isCanBeReplacedByNew) {
    const std::string address(engine::WithoutQuery(request.Address()));
    return engine::LogWarning(address + " Already running! Can't start new request:" + address +
                                  "\nWait while existing one will be done!",
                              this);
  }
  ForceStop();
  asker_ = Asker();
  running_ = OutlastsScreen() ? StartLasting(request, RequestRoutine(request))
                              : StartRoutine(RequestRoutine(request));
}

void RequestSender::ForceStop() {
  running_.Stop();
  next_.reset();
  CancelCalls(&RequestSender::AskAgain);
}

bool RequestSender::IsOutdated() const {
  return IsPersonal() && asker_.HasLeft();
}

void RequestSender::WhenDisabled() {
  if (!OutlastsScreen()) ForceStop();
}

std::unique_ptr<Order> RequestSender::BeginOrder() const {
  return nullptr;
}

engine::Routine RequestSender::RequestRoutine(engine::WebRequest request) {
  auto order = BeginOrder();
  const std::string address(engine::WithoutQuery(request.Address()));
  engine::LogInfo("SendWebRequest " + address + ' ' + request.Method(), this);
  const auto asked = engine::Clock::Utc();
  {
    const engine::Acting program(engine::Actor::Program);  // others may wait for the same answer
    request.Send();
  }
  co_await request.Completion();
  if (IsOwnService(request.Address())) CommonClock::Learn(request.Header("Date"), asked);
  engine::LogInfo("Request finished: " + address + ' ' + ToText(request.Result()), this);
  if (!IsOutdated()) co_await Clarify(request);
  if (!IsOutdated()) {
    ZevLogin::DoubtToken(request);
    Settle(*this, request);
  }
  SettleOrder(*this, request, std::move(order));
  Finish(request);  // who hears of it may send another one, or order the same
  const auto next = std::exchange(next_, std::nullopt);
  if (!next || IsOutdated()) co_return;
  running_ = {};
  Start(*next);
}

Outcome RequestSender::Judge(const engine::WebRequest& request) const {
  return Outcome::OfRecord(request);
}

void RequestSender::Finish(const engine::WebRequest& request) {
  if (IsOutdated() || !IsAlive()) return;
  if (outcome().IsDone()) return TakeAnswer(ObjectIn(request), request.Body());
  if (!HasSucceeded(request)) return Fail(request.Result(), request.Error());
  Fail(outcome().saysNo ? WebResult::ProtocolError : WebResult::DataProcessingError,
       outcome().error);
}

void RequestSender::Fail(WebResult result, const std::string& error) {
  NoteFailure(outcome(), Describe() + " failed: " + error, this);
  ZevWebGLBrige::DispatchEngineCustomEvent("HTTPError", error);
  OnErrorCallback(result, error);
  if (!IsActiveAndEnabled() || !IsAwaited()) return;
  if (TellOfMissing(outcome())) CallLater(&RequestSender::AskAgain, kReadAgain);
}

/// Raises no onSend: he hasn't asked for anything anew, and somebody may act on that.
void RequestSender::AskAgain() {
  if (IsActiveAndEnabled() && !IsBusy() && !IsOutdated()) Start(CreateRequest());
}

}  // namespace zevrin::session
