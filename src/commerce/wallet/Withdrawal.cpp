/*
 * Leads a withdrawal from the check of double authentication, over a look at the balance, to the
 * order itself. WithdrowalCheck opens the confirm or the init dialog; OnBalanceSend then keeps the
 * confirmed order, and OnBalance compares it with the balance and sends it or tells why not.
 * awaitsCheck_ and awaitsBalance_ record which answers are being listened for, and justLooks_
 * marks a balance that is fetched without an order behind it.
 */
#include "commerce/wallet/Withdrawal.h"

#include "commerce/wallet/WalletTexts.h"
#include "engine/scene/Listen.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/Toast.h"
#include "ui/AppConstants.h"
#include "ui/AppUIHelper.h"
#include "ui/ShownNumber.h"

namespace zevrin::commerce::wallet {

using engine::Format, engine::WebResult;
using ui::AppConstants, ui::NotificationType;

void ZVNWithdrowalApiRequest::SetAmount(const std::string& text) {
  // Text that can't be read as a whole number gives 0, and does not leave the amount from before
  // in place.
  Amount = ui::ReadWhole(text).value_or(0);
}

engine::WebForm ZVNWithdrowalApiRequest::CreateForm() {
  // Unpacked by position, so the names must follow the field order of WithdrawalOrder. An order in
  // sent_ goes before what the request's fields say at the moment.
  const auto [amount, destination, code] = sent_.value_or(Order());
  engine::LogInfo(Format("ZVN withdrawal request for amount:{0}", amount), this);
  return {{"amount", std::to_string(amount)}, {"destination", destination}, {"code", code}};
}

void ZVNWithdrowalApiRequest::SendOrder(WithdrawalOrder order) {
  // sent_ is set only around Send, so CreateForm has to run within that call to see the order.
  // Afterwards a plain Send takes the fields again.
  sent_ = std::move(order);
  Send();
  sent_.reset();
}

const char* ZVNWithdrowalApiRequest::RefusalKey() const {
  const std::string& why = outcome().reason;
  // A refusal without a reason counts as one about the code. Status 422 with "Invalid Code" gives
  // InvalidKey, since 422 / 100 is 4; the same status with "Limit reached" goes to the base class.
  const bool isAboutCode = why.empty() || engine::ToLower(why).find("code") != why.npos;
  return outcome().status / 100 == 4 && isAboutCode ? AppConstants::InvalidKey
                                                    : TransactionRequest::RefusalKey();
}

void ZevZVNWithdrowal::WhenDisabled() {
  LastingListener::WhenDisabled();
  // An answer to the check would open a dialog on a screen that is closed. This line leaves the
  // wait for the balance alone, as a confirmed order goes on.
  AwaitCheck(false);
}

/// What was confirmed is not sent any more. Whoever has signed in since hears nothing of it.
void ZevZVNWithdrowal::WhenDestroyed() {
  if (!awaitsBalance_ || confirmer_.HasLeft()) return;
  session::ShowToast(NotificationType::Failed, AppConstants::Error);
}

void ZevZVNWithdrowal::AwaitCheck(bool awaits) {
  // exchange stores the new state and returns the old one. If they are equal nothing is done, so
  // two calls with true attach the listener once; AwaitBalance works the same way.
  if (std::exchange(awaitsCheck_, awaits) == awaits) return;
  engine::Listen(awaits, doubleAuthCheckRequest, this, &ZevZVNWithdrowal::OnCheck,
                 &ZevZVNWithdrowal::OnCheckError);
}

void ZevZVNWithdrowal::AwaitBalance(bool awaits) {
  if (std::exchange(awaitsBalance_, awaits) == awaits) return;
  engine::Listen(awaits, balanceGetApiRequest, this, &ZevZVNWithdrowal::OnBalance,
                 &ZevZVNWithdrowal::OnBalanceError);
}

void ZevZVNWithdrowal::ListenToRequests(bool listens) {
  engine::Listen(listens, withdrowalApiRequest, this, &ZevZVNWithdrowal::OnWithdrawal,
                 &ZevZVNWithdrowal::OnWithdrawalError);
  if (!listens) return AwaitBalance(false);  // or a later look at it would send tokens away
  // What he has confirmed goes its way, although he closes the screen.
  balanceGetApiRequest->worksWhileHidden = withdrowalApiRequest->worksWhileHidden = true;
}

void ZevZVNWithdrowal::WithdrowalCheck() {
  // Listening starts before sending, so that even an immediate answer is heard.
  AwaitCheck(true);
  doubleAuthCheckRequest->Send();
}

void ZevZVNWithdrowal::OnCheck(const session::account::DoubleAuthCheckResponse& response) {
  AwaitCheck(false);
  (response.data ? confirm : init)->SetActive(true);
}

void ZevZVNWithdrowal::OnCheckError(WebResult result, const std::string& error) {
  AwaitCheck(false);
  LogFailure(*this, "Zev 2fa Check", result, error);
  session::ShowFailure(doubleAuthCheckRequest->outcome(), AppConstants::ServerError);
}

void ZevZVNWithdrowal::OnBalanceSend() {
  // A second confirmation during the wait changes nothing, and the balance query of
  // OnWithdrawalError must not start an order.
  if (awaitsBalance_ || justLooks_) return;
  if (withdrowalApiRequest->IsBusy() || withdrowalApiRequest->IsUnderWay()) {
    return withdrowalApiRequest->RefuseMeanwhile();
  }
  // A copy, since the fields can change while the balance is on its way; OnBalance compares and
  // sends this same order.
  confirmed_ = withdrowalApiRequest->Order();
  // Remembered so that WhenDestroyed can stay silent once this user has left.
  confirmer_ = session::Asker();
  AwaitBalance(true);
}

void ZevZVNWithdrowal::OnBalance(const BalanceResponse& response) {
  // Comes before the checks, so that whichever way this ends, a later balance can't send the order
  // again.
  AwaitBalance(false);
  const std::string& text = response.data.balance.balance;
  LogOutcome(*this, "Zev Balance get success with result: " + text);
  const auto balance = ui::AppUIHelper::ParseCurrency(text);
  if (!balance) return session::ShowToast(NotificationType::Failed, AppConstants::ServerError);
  // A balance equal to the order is enough: 100 covers 100, while 99.5 does not. Decimal avoids
  // the rounding of binary fractions.
  if (*balance < engine::Decimal(confirmed_.amount)) {
    return session::ShowToast(NotificationType::Failed, AppConstants::InsufficientBalance);
  }
  withdrowalApiRequest->SendOrder(confirmed_);
}

void ZevZVNWithdrowal::OnBalanceError(WebResult result, const std::string& error) {
  AwaitBalance(false);
  LogFailure(*this, "Zev 2fa turn withdrawal", result, error);
  session::ShowFailure(balanceGetApiRequest->outcome(), AppConstants::ServerError);
}

void ZevZVNWithdrowal::OnWithdrawal() {
  LogOutcome(*this, "Zev 2fa turn withdrawal success with result: True");
  withdrowalApiRequest->TellOfSuccess();
}

void ZevZVNWithdrowal::OnWithdrawalError(WebResult result, const std::string& error) {
  LogFailure(*this, "Zev 2fa turn withdrawal", result, error);
  // Only an unknown outcome goes on from here: the tokens may or may not have left, so the dialog
  // closes and the balance is fetched anew.
  if (withdrowalApiRequest->outcome().kind != session::Outcome::Unknown) return;
  confirm->SetActive(false);
  balanceGetApiRequest->ForceStop();  // what it would bring is older
  // Set just around Send, so that OnBalanceSend, if it runs within that call, returns at once and
  // takes no new order.
  justLooks_ = true;
  balanceGetApiRequest->Send();
  justLooks_ = false;
}

}  // namespace zevrin::commerce::wallet
