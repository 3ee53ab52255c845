#pragma once
#include <optional>

#include "commerce/CartRequests.h"
#include "session/BalanceResponse.h"

namespace zevrin::commerce {

/// Sums the cart up for a screen that has no room for each plot. Wire the cart's answers to Show(),
/// and those with the balance to TakeBalance().
class CartSummary : public engine::Component {
 public:
  engine::Event<std::string> OnCount;  // of plots
  /// What it costs from the balance: "≈ 600 ZVN". Prices are in dollars.
  engine::Event<std::string> OnTokens;
  engine::Event<bool> OnTokensKnown;

  void Show(const CartListResponse& cart);
  void TakeBalance(const session::BalanceResponse& response);

 private:
  void ShowTokens();

  double dollars_ = 0;                     // to pay
  std::optional<double> tokensForDollar_;  // as the backend reckons
};
BOOST_DESCRIBE_STRUCT(CartSummary, (), (OnCount, OnTokens, OnTokensKnown, Show, TakeBalance))

}  // namespace zevrin::commerce
