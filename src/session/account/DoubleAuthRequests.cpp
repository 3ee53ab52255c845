/*
 * Switches the second factor on or off, and finds out the real state when the answer leaves it
 * open. After a refusal or a lost answer, Clarify() asks the check request how things stand and
 * the subclass decides whether that is what was wanted. If so, isDone_ makes Judge() report
 * success, and the success callback uses the flag up. Turning on also remembers a secret that went
 * unanswered, to tell whether that one counts now.
 */
#include "session/account/DoubleAuthRequests.h"

#include "session/AbstractZevAPIRequest.h"
#include "session/Toast.h"

namespace zevrin::session::account {

namespace {

constexpr auto kDone = "Ok";

}  // namespace

engine::WebRequest DoubleAuthCheckApiRequest::Look() {
  constexpr double kTimeLimit = 10;  // seconds
  auto look = BearerPost(ApiUrl(kPath), {});
  // A switch waits for this look before its own outcome is settled, so it mustn't hang.
  look.SetTimeout(kTimeLimit);
  return look;
}

// Three results: on, off, or none when the look failed or held no "data". Callers compare with
// true or false, so none never passes for either.
std::optional<bool> DoubleAuthCheckApiRequest::IsOn(const engine::WebRequest& look) {
  const engine::Json isOn = ObjectIn(look)["data"];
  if (!HasSucceeded(look) || isOn.IsNull()) return {};
  return isOn == engine::Json(true);
}

engine::Routine DoubleAuthSwitchRequest::Clarify(engine::WebRequest request) {
  // Must come before Judge(), which would report Done as long as the flag of an earlier look is
  // set.
  isDone_ = false;
  const auto answer = Judge(request).kind;
  if (answer != Outcome::Refused && answer != Outcome::Unknown) co_return;
  const auto look = DoubleAuthCheckApiRequest::Look();
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(look);
  // The request may have been overtaken during the wait; its result must not mark a newer one as
  // done.
  if (!IsOutdated()) isDone_ = IsDone(answer, DoubleAuthCheckApiRequest::IsOn(look));
}

Outcome DoubleAuthSwitchRequest::Judge(const engine::WebRequest& request) const {
  if (isDone_) return {.kind = Outcome::Done, .status = request.Status()};
  return BaseZevApiBearerPostRequest<DoubleAuthOnResponse>::Judge(request);
}

/// The screen may close at once, so it can't tell him.
void DoubleAuthSwitchRequest::OnSuccessCallback(const DoubleAuthOnResponse& response) {
  auto told = response;
  // The answer at hand may be a refusal or empty, so it is rewritten as "Ok". Clearing the flag in
  // the same step keeps it from the next request.
  if (std::exchange(isDone_, false)) told.data.result = kDone;
  if (told.data.result == kDone) TellOfSuccess();
  BaseZevApiBearerPostRequest<DoubleAuthOnResponse>::OnSuccessCallback(told);
}

engine::WebForm DoubleAuthOnRequest::CreateForm() {
  engine::LogInfo("DoubleAuth On", this);
  isOtherOn_ = false;
  return {{"code", Code}, {"secret", Secret}, {"qr", QR}};
}

// Say secret A gets no answer and the look fails: A is remembered. If A is sent again and refused
// while the factor is on, A is what counts, and it passes as a plain success. If B is refused
// instead, B differs from A: an other key is on, and the toast says so in place of the success
// text.
bool DoubleAuthOnRequest::IsDone(Outcome::Kind answer, std::optional<bool> isOn) {
  constexpr float kToRead = 10;  // seconds
  if (answer == Outcome::Unknown) unanswered_ = Secret;
  if (isOn != true) return false;
  isOtherOn_ = !Secret.empty() && Secret != unanswered_;
  if (isOtherOn_) ShowToast(ui::NotificationType::Failed, "otherkeycounts", kToRead);
  return true;
}

void DoubleAuthOnRequest::TakeAsDone() {
  // Passed as a refusal so that the secret isn't noted as unanswered; called for its effect on
  // isOtherOn_, which SuccessKey() reads.
  IsDone(Outcome::Refused, true);
  DoubleAuthOnResponse response;
  response.data.result = kDone;
  OnSuccessCallback(response);
}

void DoubleAuthOnRequest::OnSuccessCallback(const DoubleAuthOnResponse& response) {
  // An empty secret also ends IsSecretInDoubt(), though unanswered_ keeps its value.
  Secret.clear();  // the next time needs a new one
  DoubleAuthSwitchRequest::OnSuccessCallback(response);
}

}  // namespace zevrin::session::account
