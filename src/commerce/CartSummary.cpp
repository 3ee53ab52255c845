/*
 * Turns the cart's price in dollars into tokens, at the rate implied by the balance. Cart and
 * balance may arrive in either order, as each stores its part and calls ShowTokens.
 */
#include "commerce/CartSummary.h"

#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "ui/ShownNumber.h"

namespace zevrin::commerce {

void CartSummary::Show(const CartListResponse& cart) {
  OnCount.Raise(std::to_string(cart.GetAllParcels().size()));
  dollars_ = 0;
  for (const auto& group : cart.data) dollars_ += group.total_sale;
  ShowTokens();
}

void CartSummary::TakeBalance(const session::BalanceResponse& response) {
  constexpr double kLeast = 1;  // dollars; whoever has less can't buy, and its cents say too little
  const auto read = [](const std::string& sum) {
    // Commas only group digits: "1,234.5" is read as 1234.5.
    return engine::ParseNumber<double>(engine::Replace(sum, ",", ""));
  };
  const auto tokens = read(response.data.balance.balance);
  const auto worth = read(response.data.balance.balance_usd);
  // Cleared first, so an unreadable or too small balance hides the sum instead of leaving an old
  // rate in use.
  tokensForDollar_.reset();
  if (tokens && worth && *worth >= kLeast) tokensForDollar_ = *tokens / *worth;
  ShowTokens();
}

void CartSummary::ShowTokens() {
  // 1200 tokens worth 60 dollars make 20 for a dollar, so a cart of 30 dollars shows 600. Without
  // a rate the result is 0 and counts as unknown.
  const double tokens = dollars_ * tokensForDollar_.value_or(0);
  const auto sum = engine::Decimal::Parse(engine::FormatNumber(tokens, "0.##"));
  OnTokensKnown.Raise(tokens > 0 && sum);
  if (sum) OnTokens.Raise("≈ " + ui::WriteSum(*sum) + " ZVN");
}

}  // namespace zevrin::commerce
