#pragma once
#include "commerce/BuyRequests.h"
#include "commerce/OrderPaymentHandler.h"

// Payment handlers for what people say an amount of. What is no whole number buys nothing.

namespace zevrin::commerce {

/// Buys a product that is offered on the map.
class MapNftPaymentHandler : public OrderPaymentHandler<NFTBuyApiRequest> {
 public:
  engine::Ref<NFTBuyApiRequest> nftBuyApiRequest;
  std::string Amount;

 protected:
  engine::Ref<NFTBuyApiRequest> BuyRequest() const override { return nftBuyApiRequest; }
  bool Fill(NFTBuyApiRequest& request) override;
  const char* FailureName() const override { return "OnNFTBuyApiRequest"; }
  void Take(const NFTBuyResponse& response) override {
    Follow(response.data.id, response.data.payment_url);
  }
};
BOOST_DESCRIBE_STRUCT(MapNftPaymentHandler, (OrderPaymentHandler<NFTBuyApiRequest>),
                      (nftBuyApiRequest, Amount))

/// Buys tokens for the balance.
class ZVNPaymentHandler : public OrderPaymentHandler<ZVNBuyApiRequest> {
 public:
  engine::Ref<ZVNBuyApiRequest> zVNBuyApiRequest;
  std::string Amount;

 protected:
  engine::Ref<ZVNBuyApiRequest> BuyRequest() const override { return zVNBuyApiRequest; }
  bool Fill(ZVNBuyApiRequest& request) override;
  const char* FailureName() const override { return "OnZVNBuyError"; }
  void Take(const ZVNBuyResponse& response) override;
};
BOOST_DESCRIBE_STRUCT(ZVNPaymentHandler, (OrderPaymentHandler<ZVNBuyApiRequest>),
                      (zVNBuyApiRequest, Amount))

}  // namespace zevrin::commerce
