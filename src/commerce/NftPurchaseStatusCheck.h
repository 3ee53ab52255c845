#pragma once
#include "commerce/BuyRecords.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::commerce {

/// Asks how an order stands.
class PurchaseOrderApiRequest : public session::BaseZevApiBearerGetRequest<PurchaseOrderResponse> {
 public:
  int OrderId = 0;

 protected:
  std::string CreateUrl() override {
    return session::ApiUrl("/api/v1/user/orders/" + std::to_string(OrderId));
  }
};
BOOST_DESCRIBE_STRUCT(PurchaseOrderApiRequest,
                      (session::BaseZevApiBearerGetRequest<PurchaseOrderResponse>), (OrderId))

/// Follows one order until it has ended, and tells people so. A request that fails ends that
/// silently; a scene can wire its onError to InvokeStatusRequest() to go on.
class NftPurchaseStatusCheck : public engine::Component {
 public:
  engine::Event<> onCheckStarted;
  engine::Event<> onCheckStoped;        // the order has ended
  engine::Event<int> onPaymentExpired;  // its id, also when it was paid in vain
  engine::Event<int> onPaymentSuccess;
  engine::Event<PurchaseOrderResponse> onPurchaseOrderResponse;  // each answer
  int requestDelayInSeconds = 5;
  engine::Ref<PurchaseOrderApiRequest> purchaseRequest;

  void StartChecking(int id);  // instead of the one before
  void StopChecking();
  void ForceStopChecking() { BreakCheck(); }  // without an event
  /// Asks again after the delay, unless checking has ended.
  void InvokeStatusRequest();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void BreakCheck();
  void SendRequest();
  void OnOrder(const PurchaseOrderResponse& response);
  void OnOrderCreated();
  void OnOrderEnded(int id, bool isPaid);

  int purchaseId_ = 0;
  bool isChecking_ = false;
  bool hasToldOfOrder_ = false;
};
BOOST_DESCRIBE_STRUCT(NftPurchaseStatusCheck, (),
                      (onCheckStarted, onCheckStoped, onPaymentExpired, onPaymentSuccess,
                       onPurchaseOrderResponse, requestDelayInSeconds, purchaseRequest,
                       StartChecking, StopChecking, ForceStopChecking, InvokeStatusRequest))

}  // namespace zevrin::commerce
