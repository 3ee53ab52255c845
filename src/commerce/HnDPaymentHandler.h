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
  bool Fill(HouseAndGroundBuyApiRequest&) override { return true; }
  void OnFailure(engine::WebResult result, const std::string& error) override;
  void Take(const HouseAndGroundBuyData& response) override;
};
BOOST_DESCRIBE_STRUCT(HnDPaymentHandler, (OrderPaymentHandler<HouseAndGroundBuyApiRequest>),
                      (BuyApiRequest))

}  // namespace zevrin::commerce
