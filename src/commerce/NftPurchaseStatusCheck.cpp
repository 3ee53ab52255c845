#include "commerce/NftPurchaseStatusCheck.h"

#include "engine/scene/Listen.h"
#include "session/Constants.h"
#include "session/Toast.h"
#include "session/Transaction.h"
#include "session/ZevConfig.h"
#include "ui/AppConstants.h"

namespace zevrin::commerce {

using session::Constants;
using ui::AppConstants, ui::NotificationType;

namespace {

std::string UrlOfOrder(int id) {
  return session::ApiUrl("/api/v1/user/orders/" + std::to_string(id));
}

void TellOfEnd(bool isPaid) {
  if (isPaid) {
    session::ShowToast(NotificationType::Success, AppConstants::PaymentSuccess);
  } else {
    session::ShowToast(NotificationType::Failed, AppConstants::PaymentError);
  }
}

/// For as long as the same person is signed in.
engine::Task<> Follow(int id, std::string token) {
  constexpr double kPause = 5, kTimeLimit = 60;  // seconds
  for (;;) {
    co_await engine::Delay(kPause);
    if (token != session::ZevConfig::ZevAuthorizationToken) co_return;
    auto request = session::BearerGet(UrlOfOrder(id));
    session::AddLanguage(request);
    request.SetTimeout(kTimeLimit);
    request.Send();
    co_await request.Completion();
    if (session::Outcome::OfRecord(request).kind == session::Outcome::Unknown) continue;
    const int status = engine::FromJson<BuyInfo>(session::ObjectIn(request)["data"]).status_id;
    if (status == Constants::ORDER_STATUS_CREATED) continue;
    const bool hasFailed = status == Constants::ORDER_STATUS_EXPIRED ||
                           status == Constants::ORDER_STATUS_PAID_CONFLICT;
    if (hasFailed || status == Constants::ORDER_STATUS_PAID) TellOfEnd(!hasFailed);
    co_return;
  }
}

}  // namespace

void FollowOrderAlone(int id) {
  Follow(id, session::ZevConfig::ZevAuthorizationToken).Forget();
}

std::string PurchaseOrderApiRequest::CreateUrl() {
  return UrlOfOrder(OrderId);
}

void NftPurchaseStatusCheck::ListenToRequests(bool listens) {
  if (!purchaseRequest) return;
  engine::Listen(listens, purchaseRequest->onSuccess, this, &NftPurchaseStatusCheck::OnOrder);
}

void NftPurchaseStatusCheck::WhenDestroyed() {
  if (isChecking_) FollowOrderAlone(purchaseId_);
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
  if (!tellsOfNewOrder || std::exchange(hasToldOfOrder_, true)) return;
  session::ShowToast(NotificationType::Success, AppConstants::OrderCreated);
}

void NftPurchaseStatusCheck::OnOrderEnded(int id, bool isPaid) {
  StopChecking();
  (isPaid ? onPaymentSuccess : onPaymentExpired).Raise(id);
  TellOfEnd(isPaid);
}

}  // namespace zevrin::commerce
