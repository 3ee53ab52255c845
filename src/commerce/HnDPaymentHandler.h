/*
 * Fits the common order payment to the house request, which it hands to the base class as it is.
 */
#pragma once
#include "commerce/BuyRequests.h"
#include "commerce/OrderPaymentHandler.h"

namespace zevrin::commerce {

/// Buys a house with its land, whichever its request names.
class HnDPaymentHandler : public OrderPaymentHandler<HouseAndGroundBuyApiRequest> {
 public:
  engine::Ref<HouseAndGroundBuyApiRequest> BuyApiRequest;

 protected:
  engine::Ref<HouseAndGroundBuyApiRequest> BuyRequest() const override { return BuyApiRequest; }
  // Changes nothing, so the request must know its product beforehand. HouseAndGroundUI::Setup(),
  // for one, writes ProductId into the request it holds.
  bool Fill(HouseAndGroundBuyApiRequest&) override { return true; }
  const char* FailureName() const override { return "OnHnDError"; }
  void Take(const HouseAndGroundBuyData& response) override {
    Follow(response.id, response.payment_url);
  }
};
BOOST_DESCRIBE_STRUCT(HnDPaymentHandler, (OrderPaymentHandler<HouseAndGroundBuyApiRequest>),
                      (BuyApiRequest))

}  // namespace zevrin::commerce
