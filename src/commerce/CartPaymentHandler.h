#pragma once
#include "commerce/BuyRequests.h"
#include "commerce/OrderPaymentHandler.h"

namespace zevrin::commerce {

/// Buys all plots that lie in the cart.
class CartPaymentHandler : public OrderPaymentHandler<CartBuyApiRequest> {
 public:
  engine::Ref<CartBuyApiRequest> cartBuyRequest;

 protected:
  engine::Ref<CartBuyApiRequest> BuyRequest() const override { return cartBuyRequest; }
  bool Fill(CartBuyApiRequest& request) override;
  const char* FailureName() const override { return "OnCartBuyRequestError"; }
  void Take(const CartBuyResponse& response) override {
    Follow(response.data.id, response.data.payment_url);
  }
};
BOOST_DESCRIBE_STRUCT(CartPaymentHandler, (OrderPaymentHandler<CartBuyApiRequest>),
                      (cartBuyRequest))

}  // namespace zevrin::commerce
