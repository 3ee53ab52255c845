#include "commerce/wallet/Withdrawal.h"

#include "commerce/Listen.h"
#include "commerce/Toast.h"
#include "commerce/wallet/WalletTexts.h"
#include "engine/text/Format.h"
#include "ui/AppConstants.h"
#include "ui/AppUIHelper.h"

namespace zevrin::commerce::wallet {

using engine::Format, engine::WebResult;
using ui::AppConstants, ui::NotificationType;

void ZVNWithdrowalApiRequest::SetAmount(const std::string& text) {
  Amount = engine::ParseNumber<int>(text).value_or(0);
}

engine::WebForm ZVNWithdrowalApiRequest::CreateForm() {
  engine::LogInfo(Format("ZVN withdrawal request for amount:{0}", Amount), this);
  return {{"amount", std::to_string(Amount)}, {"destination", Destination}, {"code", Code}};
}

void ZevZVNWithdrowal::WhenDisabled() {
  ListenToWithdrawal(false);
  AwaitCheck(false);
  AwaitBalance(false);  // or a later look at the balance would send tokens away
}

void ZevZVNWithdrowal::AwaitCheck(bool awaits) {
  if (std::exchange(awaitsCheck_, awaits) == awaits) return;
  Listen(awaits, doubleAuthCheckRequest, this, &ZevZVNWithdrowal::OnCheck,
         &ZevZVNWithdrowal::OnCheckError);
}

void ZevZVNWithdrowal::AwaitBalance(bool awaits) {
  if (std::exchange(awaitsBalance_, awaits) == awaits) return;
  Listen(awaits, balanceGetApiRequest, this, &ZevZVNWithdrowal::OnBalance,
         &ZevZVNWithdrowal::OnBalanceError);
}

void ZevZVNWithdrowal::ListenToWithdrawal(bool listens) {
  Listen(listens, withdrowalApiRequest, this, &ZevZVNWithdrowal::OnWithdrawal,
         &ZevZVNWithdrowal::OnWithdrawalError);
}

void ZevZVNWithdrowal::WithdrowalCheck() {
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
}

void ZevZVNWithdrowal::OnBalance(const BalanceResponse& response) {
  AwaitBalance(false);
  const std::string& text = response.data.balance.balance;
  LogOutcome(*this, "Zev Balance get success with result: " + text);
  const auto balance = ui::AppUIHelper::ParseCurrency(text);
  if (!balance) return ShowToast(NotificationType::Failed, AppConstants::ServerError);
  if (*balance < engine::Decimal(withdrowalApiRequest->Amount)) {
    return ShowToast(NotificationType::Failed, AppConstants::InsufficientBalance);
  }
  withdrowalApiRequest->Send();
}

void ZevZVNWithdrowal::OnBalanceError(WebResult result, const std::string& error) {
  AwaitBalance(false);
  LogFailure(*this, "Zev 2fa turn withdrawal", result, error);
  ShowToast(NotificationType::Failed, AppConstants::ServerError);
}

void ZevZVNWithdrowal::OnWithdrawal(const ZVNWithdrowalResponse& response) {
  const bool isDone = response.data.success;
  LogOutcome(*this, Format("Zev 2fa turn withdrawal success with result: {0}", isDone));
  if (!isDone) return ShowToast(NotificationType::Failed, AppConstants::Error);
  ShowToast(NotificationType::Success, AppConstants::SuccessWithdrowal);
}

void ZevZVNWithdrowal::OnWithdrawalError(WebResult result, const std::string& error) {
  LogFailure(*this, "Zev 2fa turn withdrawal", result, error);
  ShowToast(NotificationType::Failed, AppConstants::InvalidKey);
}

}  // namespace zevrin::commerce::wallet
