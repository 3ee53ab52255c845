#pragma once
#include "commerce/BuyRecords.h"
#include "commerce/NftPurchaseStatusCheck.h"

namespace zevrin::commerce {

/// Lets people pay for an order that they placed earlier.
class LatePayment : public engine::Component {
 public:
  engine::Ref<NftPurchaseStatusCheck> purchaseStatusCheck;  // tells OnOrder() of each answer
  engine::Event<std::string> onPaymentUrlReceived;

  void Pay(int orderId);
  void OnOrder(const PurchaseOrderResponse& response);

 private:
  bool isPageWanted_ = false;
};
BOOST_DESCRIBE_STRUCT(LatePayment, (), (purchaseStatusCheck, onPaymentUrlReceived, Pay, OnOrder))

}  // namespace zevrin::commerce
