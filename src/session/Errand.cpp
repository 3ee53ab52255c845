#include "session/Errand.h"

#include <utility>

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "session/Asker.h"
#include "session/BalanceResponse.h"
#include "session/Order.h"
#include "session/ReadAnswer.h"
#include "ui/AppUIHelper.h"
#include "ui/ShownNumber.h"

namespace zevrin::session {

const char* Errand::RefusalKey() const {
  return outcome_.reason.empty() ? ui::AppConstants::Error : "refusedbecause";
}

void Errand::TellOfSuccess() {
  const char* key = SuccessKey();
  if (key && !std::exchange(isSuccessTold_, true)) ShowToast(ui::NotificationType::Success, key);
}

engine::Routine Errand::Clarify(engine::WebRequest request) {
  constexpr float kPause = 5, kToRead = 8;  // seconds
  if (!IsCostly() || Judge(request).kind != Outcome::Unknown) co_return;
  for (const Asker asker;; co_await engine::Delay(kPause)) {
    if (asker.HasLeft()) co_return;
    auto look = BearerGet(ApiUrl("/api/v1/user/balance"));
    look.SetTimeout(2 * kPause);
    co_await SendAndLog(look);
    if (asker.HasLeft()) co_return;
    const auto answer = ReadAnswer<BalanceResponse>(look);
    const auto balance = ui::AppUIHelper::ParseCurrency(answer ? answer->data.balance.balance : "");
    if (balance || !Outcome::Of(look).IsPassing()) {
      const char* usual = balance ? "perhapsdone" : "noanswer";
      co_return ShowToast(ui::NotificationType::Failed, DoubtKey() ? DoubtKey() : usual, kToRead,
                          balance ? ui::WriteSum(*balance) : "");
    }
    ShowToast(ui::NotificationType::Failed, "perhapsdonewait", kPause);
  }
}

void Errand::Settle(const engine::Component& sender, const engine::WebRequest& request) {
  outcome_ = Judge(request);
  if (outcome_.kind == Outcome::Unknown && IsLostWithAnswer()) outcome_.kind = Outcome::Later;
  isSuccessTold_ = false;
  if (!outcome_.IsDone()) {
    const bool isClarified = IsCostly() && outcome_.kind == Outcome::Unknown;
    if (TellsFailure() && !isClarified) ShowFailedChange(outcome_, RefusalKey());
    return;
  }
  if (!sender.IsAlive() || !sender.Owner().IsActiveInHierarchy()) TellOfSuccess();
  if (!sender.IsAlive()) TakeOrphanedAnswer(request);
}

void Errand::SettleOrder(engine::Component& sender, engine::WebRequest request,
                         std::unique_ptr<Order> order) {
  if (!order) return;
  if (!order->whose.HasLeft()) return order->Settle(outcome_.kind);
  order->AwaitHim();
  StartLasting(AwaitReturn(&sender, engine::Hold(&sender), std::move(request), std::move(order)));
}

engine::Routine Errand::AwaitReturn(engine::Component* sender, engine::Hold,
                                    engine::WebRequest request, std::unique_ptr<Order> order) {
  while (!order->whose.IsHere()) co_await engine::NextFrame();
  order->whose = Asker();
  if (Judge(request).kind == Outcome::SignedOut) {  // it came too late, and he is in again
    order->Settle(Outcome::SignedOut);
    co_return ShowToast(ui::NotificationType::Failed, ui::AppConstants::Error);
  }
  co_await Clarify(request);
  if (!order->whose.HasLeft()) {
    Settle(*sender, request);
    if (outcome_.IsDone()) TellOfSuccess();  // whatever he sees now is from before
  }
  SettleOrder(*sender, request, std::move(order));
}

}  // namespace zevrin::session
