#pragma once
#include <set>

#include "commerce/BuyRequests.h"
#include "commerce/CartHandler.h"
#include "commerce/OrderPaymentHandler.h"

namespace zevrin::commerce {

/// Buys all plots that lie in the cart. The backend isn't told which: so the cart is looked at
/// first, and if anything in it has changed since, be it by another machine of the same person, he
/// sees that instead of paying for it.
class CartPaymentHandler : public OrderPaymentHandler<CartBuyApiRequest> {
 public:
  engine::Ref<CartBuyApiRequest> cartBuyRequest;
  engine::Ref<CartHandler> cart;  // none: nobody sees what is in it, and it is bought as it is

  void RequestPayment() override;

 protected:
  engine::Ref<CartBuyApiRequest> BuyRequest() const override { return cartBuyRequest; }
  bool Fill(CartBuyApiRequest& request) override;
  const char* FailureName() const override { return "OnCartBuyRequestError"; }
  void Take(const CartBuyResponse& response) override {
    Follow(response.data.id, response.data.payment_url);
  }
  void TakeDoubt() override;
  void WhenDisabled() override;

 private:
  engine::Routine BuyIfUnchanged();
  engine::Routine FollowUnheardOrder();

  engine::RunningRoutine look_, search_;
  session::Asker buyer_;
  std::set<int> ordered_;         // the plots that he has ordered last
  std::optional<double> sentAt_;  // seconds of real time
};
BOOST_DESCRIBE_STRUCT(CartPaymentHandler, (OrderPaymentHandler<CartBuyApiRequest>),
                      (cartBuyRequest, cart))

}  // namespace zevrin::commerce
