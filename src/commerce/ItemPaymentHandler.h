#pragma once
#include "commerce/BasePaymentHandler.h"
#include "commerce/BuyRequests.h"
#include "commerce/NftPaymentUI.h"
#include "commerce/NftPurchaseStatusCheck.h"
#include "engine/core/OrderedMap.h"

namespace zevrin::commerce {

/// Sells one of many things at a time, whichever its panel shows, and remembers the order of each
/// until that has ended: who comes back to a thing goes on where he left it. A scene wires the
/// three last operations to the events of the status check.
class ItemPaymentHandler : public BasePaymentHandler {
 public:
  engine::Event<std::string> onBuyResponseError;
  engine::Ref<NftPurchaseStatusCheck> purchaseStatusCheck;
  engine::Ref<NftPaymentUI> nftPaymentUI;
  engine::Ref<NFTBuyApiRequest> nftBuyRequest;
  NFTBuyResponse debugResponse;  // the last one

  void RequestPayment() override;
  /// What its panel shows, and RequestPayment() buys.
  int CurrentId() const { return currentId_; }
  virtual bool IsAlreadyOwned(int /*id*/) const { return false; }

  void OnSuccessPurchaseOrderResponse(const PurchaseOrderResponse& response);
  void OnPurchaseStatusCheckPaid(int orderId);
  void OnPurchaseStatusCheckExpired(int orderId);

 protected:
  void WhenCreated() override;
  void ListenToRequests(bool listens) override;

  /// What is under way, in whichever way it pays.
  virtual const session::ClickedOnce* Payment() const {
    return nftBuyRequest && nftBuyRequest->IsBusy() ? nftBuyRequest.Get() : nullptr;
  }
  /// Answers whether that makes him wait.
  bool RefuseMeanwhile() const;
  void Show(int id);
  void Forget(int id) { requestedOrders_.erase(id); }
  void Refuse(int id, const std::string& message);

  virtual void OnPaid(int /*id*/) {}
  virtual void OnRefused(int /*id*/, const std::string& message) {
    onBuyResponseError.Raise(message);
  }

 private:
  void OnBuySend() { onPaymentRequested.Raise(); }
  void OnBuyError();
  void OnBuySuccess(const NFTBuyResponse& response);
  std::optional<int> FindByOrder(int orderId) const;

  int currentId_ = 0;
  engine::OrderedMap<int, BuyInfo> requestedOrders_;  // by the thing's id
};
BOOST_DESCRIBE_STRUCT(ItemPaymentHandler, (BasePaymentHandler),
                      (onBuyResponseError, purchaseStatusCheck, nftPaymentUI, nftBuyRequest,
                       debugResponse, OnSuccessPurchaseOrderResponse, OnPurchaseStatusCheckPaid,
                       OnPurchaseStatusCheckExpired))

/// Sells products.
class ProductPaymentHandler : public ItemPaymentHandler {
 public:
  void SetProductId(int id);
};
BOOST_DESCRIBE_STRUCT(ProductPaymentHandler, (ItemPaymentHandler), (SetProductId))

}  // namespace zevrin::commerce
