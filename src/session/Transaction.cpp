/*
 * Guards the presses that order something and sees each request through to its outcome. MayGoOut()
 * has to be asked first: it weighs the order known under the key from What() and the time of the
 * last press. SendOut() then starts SeeThrough(), which holds an Order while it waits and settles
 * it before the caller's `then` runs.
 */
#include "session/Transaction.h"

#include "engine/loop/Clock.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Asker.h"
#include "session/Toast.h"

namespace zevrin::session {

using engine::WebRequest;

// The order of the tests decides. A 409 without a reason gives "unavailable", but "perhapsbefore"
// if an earlier one may have been done, and then even where a reason came.
const char* KeyOfRefusedPurchase(const Outcome& outcome, bool mayBeDone, bool isFromBalance) {
  constexpr int kTaken = 409;
  const bool isTaken = outcome.status == kTaken;
  if (outcome.reason.starts_with("already owned")) return "alreadyowned";
  if (isTaken && mayBeDone) return "perhapsbefore";
  if (isFromBalance && outcome.IsBalanceTooLow()) return ui::AppConstants::InsufficientBalance;
  if (!outcome.reason.empty()) return mayBeDone ? "refusedbecause" : "orderrefusedbecause";
  if (isTaken) return "unavailable";
  return mayBeDone ? ui::AppConstants::PaymentError : "orderrefused";
}

/// He can have two of the same kind under way if they are called differently.
std::string ClickedOnce::What() const {
  return Kind() + ' ' + Ordered();
}

std::unique_ptr<Order> ClickedOnce::Begin() const {
  return IsClicked() ? std::make_unique<Order>(What()) : nullptr;
}

bool ClickedOnce::HasJustSent(const std::string& ordered) const {
  return sentAt_ && engine::Clock::UnscaledNow() - *sentAt_ < kDoubleClick && ordered == ordered_;
}

void ClickedOnce::RefuseMeanwhile(const std::string& ordered) const {
  if (IsClicked() && !HasJustSent(ordered)) ShowToast(ui::NotificationType::Failed, "underway");
}

bool ClickedOnce::MayGoOut(bool isBusy) {
  if (!IsClicked()) return !isBusy;
  // A busy sender counts as under way by itself, so Find() is asked only when it is free.
  const auto last = isBusy ? Order::State::UnderWay : Order::Find(What());
  if (last == Order::State::UnderWay) {
    RefuseMeanwhile();
    return false;
  }
  if (HasJustSent(Ordered())) {
    if (!isHeldBack_) ShowToast(ui::NotificationType::Success, "countedonce");
    return false;
  }
  // Noted even if this press is then held back, so that the second half of a double-click ends
  // above, without the toast that one was counted.
  ordered_ = Ordered();
  sentAt_ = engine::Clock::UnscaledNow();
  isHeldBack_ = last == Order::State::Unheard && Order::TellOfUnheard(What());
  return !isHeldBack_;
}

engine::RunningRoutine Transaction::Transact(engine::Component& sender, WebRequest request,
                                             std::function<void()> then) {
  if (!MayGoOut(false)) return {};
  return SendOut(sender, std::move(request), std::move(then));
}

engine::RunningRoutine Transaction::SendOut(engine::Component& sender, WebRequest request,
                                            std::function<void()> then) {
  return StartLasting(request,
                      SeeThrough(&sender, engine::Hold(&sender), request, std::move(then)));
}

// Signing out skips Clarify(), Settle() and `then`, but the order is settled all the same. The
// Hold stays in the coroutine until it ends, so that `sender` can still be asked whether it is
// alive.
engine::Routine Transaction::SeeThrough(engine::Component* sender, engine::Hold, WebRequest request,
                                        std::function<void()> then) {
  const Asker asker;
  auto order = Begin();
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (!asker.HasLeft()) co_await Clarify(request);
  if (!asker.HasLeft()) Settle(*sender, request);
  SettleOrder(*sender, request, std::move(order));
  if (!asker.HasLeft() && sender->IsAlive()) then();  // who hears of it may order it again
}

bool SingleTransaction::MayStart() {
  const bool isFree = SingleRequest::MayStart();
  // A press while busy is passed on instead of being refused here, so that MayGoOut() can show its
  // toast.
  return MayGoOut(!isFree);
}

void SingleTransaction::Start(WebRequest request) {
  running_ = SendOut(*this, request, [this, request] { End(request, outcome().IsDone()); });
}

}  // namespace zevrin::session
