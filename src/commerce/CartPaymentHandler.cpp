#include "commerce/CartPaymentHandler.h"

#include <algorithm>
#include <tuple>

#include "engine/loop/Clock.h"

namespace zevrin::commerce {

namespace {

/// What he pays, and for what.
auto Offer(const CartListResponse& cart) {
  double total = 0;
  for (const auto& group : cart.data) total += group.total_sale;
  std::vector<std::tuple<int, int, int>> plots;
  for (const auto& plot : cart.GetAllParcels()) {
    plots.emplace_back(plot.id, plot.status_id, plot.price_sale);
  }
  std::ranges::sort(plots);
  return std::pair(total, plots);
}

}  // namespace

void CartPaymentHandler::RequestPayment() {
  // After a look the request wouldn't take it for one.
  constexpr double kDoubleClick = session::ClickedOnce::kDoubleClick;
  const bool isDoubled = sentAt_ && engine::Clock::UnscaledNow() - *sentAt_ < kDoubleClick;
  const bool isFree = !isDoubled && !cartBuyRequest->IsBusy() && !cartBuyRequest->IsUnderWay();
  if (!cart || !isFree || !session::ZevConfig::IsLoggedIn()) {
    return OrderPaymentHandler::RequestPayment();
  }
  // Whatever is on its way there changes what he sees.
  if (look_.IsRunning() || cart->IsRefreshRequestInProgress()) return;
  look_ = StartRoutine(BuyIfUnchanged());
}

engine::Routine CartPaymentHandler::BuyIfUnchanged() {
  buyer_ = session::Asker();
  const auto driver = paymentDriver;
  const auto seen = Offer(cart->LastResponse());
  cart->RefreshCart();
  while (cart->IsRefreshRequestInProgress()) co_await engine::NextFrame();
  if (buyer_.HasLeft() || !cart->listGetRequest->outcome().IsDone()) co_return;
  if (Offer(cart->LastResponse()) != seen) {
    constexpr float kToRead = 5;  // seconds
    co_return session::ShowToast(ui::NotificationType::Failed, "cartchanged", kToRead);
  }
  sentAt_ = engine::Clock::UnscaledNow();
  const auto chosenSince = std::exchange(paymentDriver, driver);
  OrderPaymentHandler::RequestPayment();
  paymentDriver = chosenSince;
}

/// He has left before it was ordered.
void CartPaymentHandler::WhenDisabled() {
  if (look_.IsRunning() && !buyer_.HasLeft()) {
    session::ShowToast(ui::NotificationType::Failed, "notordered");
  }
  look_.Stop();
  OrderPaymentHandler::WhenDisabled();
}

bool CartPaymentHandler::Fill(CartBuyApiRequest& request) {
  request.IsRuRegion = IsRuRegion;
  request.Email = session::ZevConfig::userProfile()->email;
  request.Driver = paymentDriver;
  return true;
}

}  // namespace zevrin::commerce
