#pragma once
#include "commerce/BuyRecords.h"
#include "commerce/LastingListener.h"
#include "session/Asker.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::commerce {

/// Asks how an order stands. Whoever follows it sees himself whether its buyer is still there.
class PurchaseOrderApiRequest : public session::BaseZevApiBearerGetRequest<PurchaseOrderResponse> {
 public:
  int OrderId = 0;

  PurchaseOrderApiRequest() { worksWhileHidden = true; }

 protected:
  std::string CreateUrl() override;
  bool IsPersonal() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(PurchaseOrderApiRequest,
                      (session::BaseZevApiBearerGetRequest<PurchaseOrderResponse>), (OrderId))

/// Follows one order until it has ended, also while its screen is closed and when its scene has
/// gone, and tells people so: once, however many follow the same. A request that fails ends that
/// silently; a scene can wire its onError to InvokeStatusRequest() to go on. While the person is
/// signed out, it waits for him.
class NftPurchaseStatusCheck : public LastingListener {
 public:
  /// Whichever order it was, and whoever follows it.
  inline static engine::Event<> OnAnyEnded;

  /// Follows an order that no scene looks after.
  static void FollowAlone(int id, bool isNew, session::Asker whose = {});

  engine::Event<> onCheckStarted;
  engine::Event<> onCheckStoped;        // the order has ended
  engine::Event<int> onPaymentExpired;  // its id, also when it was paid in vain
  engine::Event<int> onPaymentSuccess;
  engine::Event<PurchaseOrderResponse> onPurchaseOrderResponse;  // each answer
  int requestDelayInSeconds = 5;
  bool tellsOfNewOrder = true;
  engine::Ref<PurchaseOrderApiRequest> purchaseRequest;

  void StartChecking(int id);  // somebody else goes on with the one before
  void StopChecking();
  void ForceStopChecking() { BreakCheck(); }  // without an event
  /// Asks again after the delay, unless checking has ended or the backend doesn't know the order.
  void InvokeStatusRequest();

 protected:
  void ListenToRequests(bool listens) override;
  void WhenDestroyed() override;

 private:
  static engine::Ref<NftPurchaseStatusCheck> FindAlone(int id);
  void Follow(int id, session::Asker whose);
  void LeaveToOthers() const;
  void EndAlone();
  void BreakCheck();
  void SendRequest();
  void AskLater();
  void OnOrder(const PurchaseOrderResponse& response);
  void Take(const PurchaseOrderResponse& response, bool tellsOfEnd);
  void OnOrderCreated();
  void OnOrderEnded(int id, bool isPaid, bool tellsOfEnd);

  inline static std::vector<engine::Ref<NftPurchaseStatusCheck>> checking_;

  int purchaseId_ = 0;
  session::Asker asker_;  // who has ordered it
  bool isChecking_ = false;
  bool isKnown_ = false;  // to the backend, which waits for the payment
  bool hasToldOfOrder_ = false;
  bool isAlone_ = false;
};
BOOST_DESCRIBE_STRUCT(NftPurchaseStatusCheck, (),
                      (onCheckStarted, onCheckStoped, onPaymentExpired, onPaymentSuccess,
                       onPurchaseOrderResponse, requestDelayInSeconds, tellsOfNewOrder,
                       purchaseRequest, StartChecking, StopChecking, ForceStopChecking,
                       InvokeStatusRequest))

}  // namespace zevrin::commerce
