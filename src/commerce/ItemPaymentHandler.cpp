/*
 * Takes one thing at a time through its purchase and keeps the orders by the thing's id. Show()
 * picks the panel's state from the remembered order, RequestPayment() sends the request, and its
 * answer is stored and handed to the status check. That check reports by order id, so
 * FindByOrder() leads back to the thing. Paid, expired and refused orders are forgotten.
 */
#include "commerce/ItemPaymentHandler.h"

#include "engine/text/Format.h"

namespace zevrin::commerce {

using engine::LogInfo;

void ItemPaymentHandler::WhenCreated() {
  BasePaymentHandler::WhenCreated();
  SetPaymentType(PaymentType::BankCard);
}

// The same list attaches and detaches, as listens says, so a new event needs just one line here.
void ItemPaymentHandler::ListenToRequests(bool listens) {
  BasePaymentHandler::ListenToRequests(listens);
  if (!nftBuyRequest) return;
  engine::Listen(listens, nftBuyRequest->onSend, this, &ItemPaymentHandler::OnBuySend);
  engine::Listen(listens, nftBuyRequest->onError, this, &ItemPaymentHandler::OnBuyError);
  engine::Listen(listens, nftBuyRequest->onSuccess, this, &ItemPaymentHandler::OnBuySuccess);
}

void ItemPaymentHandler::Show(int id) {
  currentId_ = id;
  if (IsAlreadyOwned(id)) return nftPaymentUI->ShowGroup(NftPayGroupType::AlreadyOwned);
  const auto order = requestedOrders_.find(id);
  if (order == requestedOrders_.end()) {
    return nftPaymentUI->ShowGroup(NftPayGroupType::ChoosePayment);
  }
  // A refused order can still be remembered; its message is shown again instead of a payment link.
  if (order->second.IsRefused()) {
    nftPaymentUI->SetErrorText(order->second.message);
    return nftPaymentUI->ShowGroup(NftPayGroupType::ShowError);
  }
  // Checking starts anew for this order, as the check may have been started for another thing
  // since.
  purchaseStatusCheck->StartChecking(order->second.id);
  nftPaymentUI->SetLinkUrl(order->second.payment_url);
  nftPaymentUI->ShowGroup(NftPayGroupType::MerchantLink);
  LogInfo(engine::Format("{0} Set id: requestedOrders contains key:{1}",
                         engine::NameOf(typeid(*this)), id),
          this);
}

bool ItemPaymentHandler::RefuseMeanwhile() const {
  const auto* payment = Payment();
  if (payment) payment->RefuseMeanwhile(std::to_string(currentId_));
  return payment;
}

/// The request keeps the id of what is being bought until its answer has come.
void ItemPaymentHandler::RequestPayment() {
  // Must come before the fields are written. If 7 is being bought while the panel shows 9, writing
  // 9 would file the order for 7 under 9.
  if (RefuseMeanwhile()) return;
  nftBuyRequest->IsRuRegion = IsRuRegion;
  nftBuyRequest->Id = currentId_;
  nftBuyRequest->Driver = paymentDriver;
  nftBuyRequest->Send();
}

void ItemPaymentHandler::OnBuyError() {
  const auto outcome = nftBuyRequest->outcome();
  // Only a clear no drops the thing's order. Other errors are just reported and leave a remembered
  // order alone.
  if (outcome.saysNo) return Refuse(nftBuyRequest->Id, outcome.reason);
  onPaymentError.Raise();
}

void ItemPaymentHandler::OnBuySuccess(const NFTBuyResponse& response) {
  debugResponse = response;
  // Taken from the request and not from currentId_, for the panel may show another thing by now.
  const int id = nftBuyRequest->Id;
  const BuyInfo& order = response.data;
  requestedOrders_[id] = order;
  nftPaymentUI->SetLinkUrl(order.payment_url);
  onPaymentUrlReceived.Raise(order.payment_url);
  purchaseStatusCheck->StartChecking(order.id);
}

void ItemPaymentHandler::Refuse(int id, const std::string& message) {
  engine::LogWarning("[ZevBuyNFTRequest] response.data.message: " + message, this);
  OnRefused(id, message);
  Forget(id);
}

std::optional<int> ItemPaymentHandler::FindByOrder(int orderId) const {
  for (const auto& [id, order] : requestedOrders_) {
    if (order.id == orderId) return id;
  }
  return {};
}

void ItemPaymentHandler::OnSuccessPurchaseOrderResponse(const PurchaseOrderResponse& response) {
  // Only refreshes an order that is already known; an answer about another one is ignored.
  if (const auto id = FindByOrder(response.data.id)) requestedOrders_[*id] = response.data;
}

void ItemPaymentHandler::OnPurchaseStatusCheckPaid(int orderId) {
  const auto id = FindByOrder(orderId);
  if (!id) return;
  // Forgotten before OnPaid(), so a second report of the same order finds nothing and OnPaid()
  // doesn't run twice for it.
  Forget(*id);
  OnPaid(*id);
}

void ItemPaymentHandler::OnPurchaseStatusCheckExpired(int orderId) {
  // Show() then offers the choice of payment again for this thing.
  if (const auto id = FindByOrder(orderId)) Forget(*id);
}

void ProductPaymentHandler::SetProductId(int id) {
  LogInfo(engine::Format("[ProductPaymentHandler] SetProductId: {0}", id), this);
  Show(id);
}

}  // namespace zevrin::commerce
