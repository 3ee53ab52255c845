#include "commerce/NftPurchaseStatusCheck.h"

#include "engine/platform/Application.h"
#include "engine/scene/Listen.h"
#include "engine/scene/SceneObject.h"
#include "session/Constants.h"
#include "session/Toast.h"
#include "ui/AppConstants.h"

namespace zevrin::commerce {

using session::Constants;
using ui::AppConstants, ui::NotificationType;

namespace {

void TellOfEnd(bool isPaid) {
  if (isPaid) {
    session::ShowToast(NotificationType::Success, AppConstants::PaymentSuccess);
  } else {
    session::ShowToast(NotificationType::Failed, AppConstants::PaymentError);
  }
}

}  // namespace

std::string PurchaseOrderApiRequest::CreateUrl() {
  return session::ApiUrl("/api/v1/user/orders/" + std::to_string(OrderId));
}

void NftPurchaseStatusCheck::FollowAlone(int id, bool isNew) {
  auto& object = engine::SceneObject::Make("Order");
  object.KeepAcrossScenes();
  object.SetActive(false);  // until it knows its request
  auto& request = object.Add<PurchaseOrderApiRequest>();
  auto& check = object.Add<NftPurchaseStatusCheck>();
  check.isAlone_ = true;
  check.tellsOfNewOrder = isNew;
  check.purchaseRequest = &request;
  request.onError.Add(&check, &NftPurchaseStatusCheck::InvokeStatusRequest);
  object.SetActive(true);
  check.StartChecking(id);
}

void NftPurchaseStatusCheck::ListenToRequests(bool listens) {
  if (!purchaseRequest) return;
  engine::Listen(listens, purchaseRequest->onSuccess, this, &NftPurchaseStatusCheck::OnOrder);
}

void NftPurchaseStatusCheck::WhenDestroyed() {
  if (!isChecking_) return;
  std::erase(checking_, this);
  if (!asker_.HasLeft() && !isAlone_ && !engine::Application::IsQuitting())
    FollowAlone(purchaseId_, false);
}

void NftPurchaseStatusCheck::StartChecking(int id) {
  BreakCheck();
  purchaseId_ = id;
  asker_ = session::Asker();
  isChecking_ = true;
  checking_.emplace_back(this);
  SendRequest();
  onCheckStarted.Raise();
}

void NftPurchaseStatusCheck::StopChecking() {
  BreakCheck();
  onCheckStoped.Raise();
}

void NftPurchaseStatusCheck::BreakCheck() {
  isChecking_ = false;
  std::erase(checking_, this);
  purchaseRequest->ForceStop();
}

void NftPurchaseStatusCheck::SendRequest() {
  if (asker_.HasLeft()) {
    if (isAlone_) Destroy(&Owner());
    return BreakCheck();
  }
  purchaseRequest->ForceStop();
  purchaseRequest->OrderId = purchaseId_;
  purchaseRequest->Send();
}

void NftPurchaseStatusCheck::InvokeStatusRequest() {
  if (!isChecking_) return;
  CancelCalls(&NftPurchaseStatusCheck::SendRequest);  // of an order before, or the same
  CallLater(&NftPurchaseStatusCheck::SendRequest, requestDelayInSeconds);
}

/// One answer serves all that follow the order.
void NftPurchaseStatusCheck::OnOrder(const PurchaseOrderResponse& response) {
  if (!isChecking_) return;
  const int id = purchaseId_;
  for (const auto& each : std::vector(checking_)) {
    if (each && each->purchaseId_ == id) each->Take(response, each == this);
  }
}

void NftPurchaseStatusCheck::Take(const PurchaseOrderResponse& response, bool tellsOfEnd) {
  switch (response.data.status_id) {
    case Constants::ORDER_STATUS_CREATED:
      OnOrderCreated();
      break;
    case Constants::ORDER_STATUS_PAID:
      OnOrderEnded(response.data.id, true, tellsOfEnd);
      break;
    case Constants::ORDER_STATUS_EXPIRED:
    case Constants::ORDER_STATUS_PAID_CONFLICT:
      OnOrderEnded(response.data.id, false, tellsOfEnd);
  }
  onPurchaseOrderResponse.Raise(response);
}

void NftPurchaseStatusCheck::OnOrderCreated() {
  InvokeStatusRequest();
  if (!tellsOfNewOrder || std::exchange(hasToldOfOrder_, true)) return;
  session::ShowToast(NotificationType::Success, AppConstants::OrderCreated);
}

void NftPurchaseStatusCheck::OnOrderEnded(int id, bool isPaid, bool tellsOfEnd) {
  StopChecking();
  (isPaid ? onPaymentSuccess : onPaymentExpired).Raise(id);
  if (isAlone_) Destroy(&Owner());
  if (!tellsOfEnd) return;
  TellOfEnd(isPaid);
  OnAnyEnded.Raise();
}

}  // namespace zevrin::commerce
