/*
 * Looks at the cart once more before it is paid, and searches for an order whose answer was lost.
 * RequestPayment starts BuyIfUnchanged, which fetches the cart, compares it with the one seen
 * before and only then lets the base class send the order. The plots are noted in ordered_
 * beforehand, since TakeDoubt can recognise a lost order only by them. Both routines end when the
 * handler is disabled.
 */
#include "commerce/CartPaymentHandler.h"

#include <algorithm>
#include <tuple>

#include "commerce/ZevOrdersRequest.h"
#include "engine/loop/Clock.h"
#include "session/Constants.h"
#include "session/ReadAnswer.h"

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
  // Sorted so that order doesn't count: plots 7 and 3 equal plots 3 and 7, but a new price for
  // plot 7 makes a difference. The total is compared too, as a group's discount may change while
  // its plots keep their prices.
  std::ranges::sort(plots);
  return std::pair(total, plots);
}

}  // namespace

void CartPaymentHandler::RequestPayment() {
  // After a look the request wouldn't take it for one.
  constexpr double kDoubleClick = session::ClickedOnce::kDoubleClick;
  const bool isDoubled = sentAt_ && engine::Clock::UnscaledNow() - *sentAt_ < kDoubleClick;
  const bool isFree = !isDoubled && !cartBuyRequest->IsBusy() && !cartBuyRequest->IsUnderWay();
  // Clicks that can't lead to a new look go directly to the base class.
  if (!cart || !isFree || !session::ZevConfig::IsLoggedIn()) {
    return OrderPaymentHandler::RequestPayment();
  }
  // Whatever is on its way there changes what he sees.
  if (look_.IsRunning() || cart->IsRefreshRequestInProgress()) return;
  look_ = StartRoutine(BuyIfUnchanged());
}

engine::Routine CartPaymentHandler::BuyIfUnchanged() {
  buyer_ = session::Asker();
  // The driver and the cart are noted as they were at the click, since both may change during the
  // wait.
  const auto driver = paymentDriver;
  const auto seen = Offer(cart->LastResponse());
  cart->RefreshCart();
  while (cart->IsRefreshRequestInProgress()) co_await engine::NextFrame();
  // The wait also ends when the look fails, so the outcome is checked; a failed look buys nothing.
  if (buyer_.HasLeft() || !cart->listGetRequest->outcome().IsDone()) co_return;
  if (Offer(cart->LastResponse()) != seen) {
    constexpr float kToRead = 5;  // seconds
    session::ShowToast(ui::NotificationType::Failed, "cartchanged", kToRead);
    co_return onPaymentError.Raise();
  }
  // A search for an earlier order reads ordered_, so it has to end before the set is refilled.
  search_.Stop();
  ordered_.clear();
  for (const auto& plot : cart->LastResponse().GetAllParcels()) ordered_.insert(plot.id);
  sentAt_ = engine::Clock::UnscaledNow();
  // Fill() reads paymentDriver, so the driver of the click is put in for this call, and a choice
  // made since is put back afterwards.
  const auto chosenSince = std::exchange(paymentDriver, driver);
  OrderPaymentHandler::RequestPayment();
  paymentDriver = chosenSince;
}

void CartPaymentHandler::TakeDoubt() {
  // Empty when no order has gone through BuyIfUnchanged; then there is nothing to search by.
  if (!ordered_.empty()) search_ = StartRoutine(FollowUnheardOrder());
}

/// The answer was lost, but his order may stand among the others, and isn't paid at once.
engine::Routine CartPaymentHandler::FollowUnheardOrder() {
  constexpr double kPause = 5;  // seconds
  const session::Asker asker;
  std::optional<OrdersResponse> orders;
  // A passing failure is tried again after the pause; another kind ends the search, as does the
  // person leaving.
  while (!orders) {
    const auto look = session::BearerGet(session::ApiUrl("/api/v1/user/orders"));
    co_await session::SendAndLog(look);
    if (asker.HasLeft()) co_return;
    orders = session::ReadAnswer<OrdersResponse>(look);
    if (!orders && !session::Outcome::Of(look).IsPassing()) co_return;
    if (!orders) co_await engine::Delay(kPause);
  }
  const auto isIt = [this](const Order& order) {
    const bool isOpen = order.status_id == session::Constants::ORDER_STATUS_CREATED ||
                        order.status_id == session::Constants::ORDER_STATUS_PAID;
    return isOpen && std::ranges::any_of(order.items, [this](const OrderItem& item) {
             return ordered_.contains(item.parcel_id);
           });
  };
  // One shared plot is enough for a match, and the highest id wins: of matching open orders 15 and
  // 18, 18 is followed. 0 means that none was found.
  int newest = 0;
  for (const auto& order : orders->data) {
    if (isIt(order)) newest = std::max(newest, order.id);
  }
  if (newest != 0) PurchaseStatusCheck->StartChecking(newest);
}

/// He has left before it was ordered.
void CartPaymentHandler::WhenDisabled() {
  // Asked before the routine is stopped, since afterwards it would no longer count as running.
  if (look_.IsRunning() && !buyer_.HasLeft()) {
    session::ShowToast(ui::NotificationType::Failed, "notordered");
  }
  look_.Stop();
  search_.Stop();
  OrderPaymentHandler::WhenDisabled();
}

bool CartPaymentHandler::Fill(CartBuyApiRequest& request) {
  request.IsRuRegion = IsRuRegion;
  request.Email = session::ZevConfig::userProfile()->email;
  request.Driver = paymentDriver;
  return true;
}

}  // namespace zevrin::commerce
