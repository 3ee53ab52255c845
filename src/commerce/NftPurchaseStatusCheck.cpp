#include "commerce/NftPurchaseStatusCheck.h"

#include "commerce/Toast.h"
#include "session/Constants.h"
#include "ui/AppConstants.h"

namespace zevrin::commerce {

using session::Constants;
using ui::AppConstants, ui::NotificationType;

void NftPurchaseStatusCheck::WhenEnabled() {
  purchaseRequest->onSuccess.Add(this, &NftPurchaseStatusCheck::OnOrder);
}

void NftPurchaseStatusCheck::WhenDisabled() {
  if (purchaseRequest) purchaseRequest->onSuccess.Remove(this, &NftPurchaseStatusCheck::OnOrder);
}

void NftPurchaseStatusCheck::StartChecking(int id) {
  BreakCheck();
  purchaseId_ = id;
  isChecking_ = true;
  SendRequest();
  onCheckStarted.Raise();
}

void NftPurchaseStatusCheck::StopChecking() {
  BreakCheck();
  onCheckStoped.Raise();
}

void NftPurchaseStatusCheck::BreakCheck() {
  isChecking_ = false;
  purchaseRequest->ForceStop();
}

void NftPurchaseStatusCheck::SendRequest() {
  purchaseRequest->ForceStop();
  purchaseRequest->OrderId = purchaseId_;
  purchaseRequest->Send();
}

void NftPurchaseStatusCheck::InvokeStatusRequest() {
  if (!isChecking_) return;
  CancelCalls(&NftPurchaseStatusCheck::SendRequest);  // of an order before, or the same
  CallLater(&NftPurchaseStatusCheck::SendRequest, requestDelayInSeconds);
}

void NftPurchaseStatusCheck::OnOrder(const PurchaseOrderResponse& response) {
  if (!isChecking_) return;
  switch (response.data.status_id) {
    case Constants::ORDER_STATUS_CREATED:
      OnOrderCreated();
      break;
    case Constants::ORDER_STATUS_PAID:
      OnOrderEnded(response.data.id, true);
      break;
    case Constants::ORDER_STATUS_EXPIRED:
    case Constants::ORDER_STATUS_PAID_CONFLICT:
      OnOrderEnded(response.data.id, false);
  }
  onPurchaseOrderResponse.Raise(response);
}

void NftPurchaseStatusCheck::OnOrderCreated() {
  InvokeStatusRequest();
  if (std::exchange(hasToldOfOrder_, true)) return;
  ShowToast(NotificationType::Success, AppConstants::OrderCreated);
}

void NftPurchaseStatusCheck::OnOrderEnded(int id, bool isPaid) {
  StopChecking();
  (isPaid ? onPaymentSuccess : onPaymentExpired).Raise(id);
  if (isPaid) {
    ShowToast(NotificationType::Success, AppConstants::PaymentSuccess);
  } else {
    ShowToast(NotificationType::Failed, AppConstants::PaymentError);
  }
}

}  // namespace zevrin::commerce
