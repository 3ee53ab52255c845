#pragma once
#include "engine/text/Decimal.h"
#include "session/BalanceResponse.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::commerce {

using session::BalanceResponse;

/// Asks for the balance, with its statistics.
class BalanceGetApiRequest : public session::BaseZevApiBearerGetRequest<BalanceResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/balance"); }
};
BOOST_DESCRIBE_STRUCT(BalanceGetApiRequest, (session::BaseZevApiBearerGetRequest<BalanceResponse>),
                      ())

/// Knows how many tokens the person has, as of the last time it asked, and hands that to labels and
/// whoever needs the number.
class GetBalanceApiRequest : public engine::Component {
 public:
  engine::Event<std::string> OnError;
  engine::Event<std::string> onBalanceUpdate;       // "12.5 ZVN"
  engine::Event<std::string> OnWholeBalanceUpdate;  // "12.503... ZVN"
  engine::Event<float> OnBalanceUpdateFloat;
  engine::Event<BalanceResponse> OnResponse;  // with all that the backend tells beside it
  bool updateOnEnable = true;

  /// Asks anew, unless its screen is closed; an answer that is still to come doesn't count any
  /// more.
  void UpdateBalance();
  void UpdateBalanceDelayed(float delay) { CallLater(&GetBalanceApiRequest::UpdateBalance, delay); }
  /// Also for the answers of a BalanceGetApiRequest.
  void OnBalanceUpdate(const BalanceResponse& response);

  const engine::Decimal& balance() const { return balance_; }
  const std::string& BalanceStr() const { return balanceStr_; }
  void SetBalanceStr(const std::string& balance);

  /// An amount for people: "1.05" for "1.050000", and with 3 decimals "0.123..." for "0.1234".
  static std::string ParseBalance(std::string wholeBalance, int decimals);

 protected:
  void WhenEnabled() override {
    if (updateOnEnable) UpdateBalance();
  }

 private:
  engine::Routine Fetch();

  std::string balanceStr_;
  engine::Decimal balance_;
};
BOOST_DESCRIBE_STRUCT(GetBalanceApiRequest, (),
                      (OnError, onBalanceUpdate, OnWholeBalanceUpdate, OnBalanceUpdateFloat,
                       OnResponse, updateOnEnable, UpdateBalance, UpdateBalanceDelayed,
                       OnBalanceUpdate))

}  // namespace zevrin::commerce
