/*
 * Starts checking an earlier order again and raises the payment page's URL from only the first
 * answer after Pay().
 */
#include "commerce/LatePayment.h"

namespace zevrin::commerce {

void LatePayment::Pay(int orderId) {
  isPageWanted_ = true;
  purchaseStatusCheck->StartChecking(orderId);
}

void LatePayment::OnOrder(const PurchaseOrderResponse& response) {
  const auto& url = response.data.payment_url;
  if (std::exchange(isPageWanted_, false) && !url.empty()) onPaymentUrlReceived.Raise(url);
}

}  // namespace zevrin::commerce
