#pragma once
#include <optional>

#include "commerce/GetBalanceApiRequest.h"
#include "commerce/LastingListener.h"
#include "commerce/SuccessResponse.h"
#include "engine/scene/SceneObject.h"
#include "session/Transaction.h"
#include "session/account/DoubleAuthRequests.h"

namespace zevrin::commerce::wallet {

using WithdrowalData = SuccessResponse;
using ZVNWithdrowalResponse = BoolDataResponse;

/// What a withdrawal sends.
struct WithdrawalOrder {
  int amount = 0;
  std::string destination, code;
};

/// Sends tokens from the balance to an outside address.
class ZVNWithdrowalApiRequest : public session::TransactionRequest<ZVNWithdrowalResponse> {
 public:
  int Amount = 0;
  std::string Destination;
  std::string Code;  // of the second factor

  void SetAmount(const std::string& text);  // 0 for what is no whole number
  void SetDestination(const std::string& destination) { Destination = destination; }
  void SetCode(const std::string& code) { Code = code; }

  /// What the fields say now.
  WithdrawalOrder Order() const { return {Amount, Destination, Code}; }
  /// Sends an earlier one, whatever has been typed since.
  void SendOrder(WithdrawalOrder order);

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/balance/withdrawal"); }
  engine::WebForm CreateForm() override;
  const char* RefusalKey() const override;
  const char* SuccessKey() const override { return ui::AppConstants::SuccessWithdrowal; }
  session::SpacesMay Spaces() const override { return session::SpacesMay::NotSend; }

 private:
  std::optional<WithdrawalOrder> sent_;
};
BOOST_DESCRIBE_STRUCT(ZVNWithdrowalApiRequest, (session::TransactionRequest<ZVNWithdrowalResponse>),
                      (Amount, Destination, Code, SetAmount, SetDestination, SetCode))

/// Leads through a withdrawal, which needs the second factor and a balance that covers it.
class ZevZVNWithdrowal : public LastingListener {
 public:
  engine::Ref<session::account::DoubleAuthCheckApiRequest> doubleAuthCheckRequest;
  engine::Ref<ZVNWithdrowalApiRequest> withdrowalApiRequest;
  engine::Ref<BalanceGetApiRequest> balanceGetApiRequest;
  engine::Ref<engine::SceneObject> init;     // where the second factor is set up
  engine::Ref<engine::SceneObject> confirm;  // where its code is typed

  /// Shows one of the two.
  void WithdrowalCheck();
  /// The person has confirmed, and the scene asks for the balance: that one answer decides
  /// whether what the request holds now is sent. Does nothing while a withdrawal is under way.
  void OnBalanceSend();

 protected:
  void ListenToRequests(bool listens) override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  void AwaitCheck(bool awaits);
  void AwaitBalance(bool awaits);

  void OnCheck(const session::account::DoubleAuthCheckResponse& response);
  void OnCheckError(engine::WebResult result, const std::string& error);
  void OnBalance(const BalanceResponse& response);
  void OnBalanceError(engine::WebResult result, const std::string& error);
  void OnWithdrawal();
  void OnWithdrawalError(engine::WebResult result, const std::string& error);

  bool awaitsCheck_ = false;
  bool awaitsBalance_ = false;
  bool justLooks_ = false;  // at the balance, and confirms nothing
  WithdrawalOrder confirmed_;
  session::Asker confirmer_;
};
BOOST_DESCRIBE_STRUCT(ZevZVNWithdrowal, (),
                      (doubleAuthCheckRequest, withdrowalApiRequest, balanceGetApiRequest, init,
                       confirm, WithdrowalCheck, OnBalanceSend))

}  // namespace zevrin::commerce::wallet
