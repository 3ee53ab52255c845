/*
 * Polls one order until the backend reports it as paid, expired or paid in vain. Follow() enters
 * the check in the shared list checking_ and sends the request; an answer that the order is
 * created leads through AskLater() to the next request, while a final one goes to OnOrderEnded().
 * A check that is destroyed or turns to another order leaves the old one to a lone check, whose
 * object outlives the scene.
 */
#include "commerce/NftPurchaseStatusCheck.h"

#include <algorithm>

#include "engine/platform/Application.h"
#include "engine/scene/Foreign.h"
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

/// What a space follows is told to nobody else, and takes no order from the program.
bool IsOnSameSide(const NftPurchaseStatusCheck& check) {
  return engine::Foreign::Is(check) == engine::Foreign::Acts();
}

}  // namespace

std::string PurchaseOrderApiRequest::CreateUrl() {
  return session::ApiUrl("/api/v1/user/orders/" + std::to_string(OrderId));
}

engine::Ref<NftPurchaseStatusCheck> NftPurchaseStatusCheck::FindAlone(int id) {
  const auto found = std::ranges::find_if(checking_, [=](const auto& each) {
    return each && each->isAlone_ && each->purchaseId_ == id && IsOnSameSide(*each);
  });
  return found == checking_.end() ? nullptr : *found;
}

void NftPurchaseStatusCheck::FollowAlone(int id, bool isNew, session::Asker whose) {
  if (FindAlone(id)) return;
  auto& object = engine::SceneObject::Make("Order");
  object.KeepAcrossScenes();
  object.SetActive(false);  // until it knows its request
  auto& request = object.Add<PurchaseOrderApiRequest>();
  auto& check = object.Add<NftPurchaseStatusCheck>();
  check.isAlone_ = true;
  check.tellsOfNewOrder = isNew;
  // Must be set before the object is switched on: ListenToRequests() does nothing without a
  // request, and LastingListener wouldn't call it again.
  check.purchaseRequest = &request;
  // No scene wires this request, so without this line a single failure would end the polling.
  request.onError.Add(&check, &NftPurchaseStatusCheck::InvokeStatusRequest);
  object.SetActive(true);
  check.Follow(id, whose);
}

void NftPurchaseStatusCheck::ListenToRequests(bool listens) {
  if (!purchaseRequest) return;
  engine::Listen(listens, purchaseRequest->onSuccess, this, &NftPurchaseStatusCheck::OnOrder);
}

void NftPurchaseStatusCheck::WhenDestroyed() {
  if (!isChecking_) return;
  // isChecking_ stays true here, because LeaveToOthers() hands nothing over without it.
  std::erase(checking_, this);
  if (!engine::Application::IsQuitting()) LeaveToOthers();
}

/// The end of the order is still to be told, also to who has left the space where he ordered. But a
/// space can name any number.
void NftPurchaseStatusCheck::LeaveToOthers() const {
  if (!isChecking_ || isAlone_) return;
  const engine::Acting as(isKnown_ ? engine::Actor() : engine::Acting::Now());
  // Passes false for isNew, so the successor doesn't announce the order as a new one.
  FollowAlone(purchaseId_, false, asker_);
}

void NftPurchaseStatusCheck::StartChecking(int id) {
  Follow(id, session::Asker());
}

void NftPurchaseStatusCheck::Follow(int id, session::Asker whose) {
  // Comes before BreakCheck() and the assignments below, as the handover reads isChecking_,
  // purchaseId_ and asker_. With order 7 under way, Follow(9) leaves 7 to a lone check, while
  // Follow(7) only starts over.
  if (id != purchaseId_) LeaveToOthers();
  BreakCheck();
  // This check takes the place of a lone one for the same order, which would otherwise poll beside
  // it.
  if (const auto alone = FindAlone(id)) {
    alone->BreakCheck();
    alone->EndAlone();
  }
  purchaseId_ = id;
  asker_ = whose;
  isChecking_ = true;
  isKnown_ = false;
  // BreakCheck() has removed any earlier entry, so a check stands in the list once at most.
  checking_.emplace_back(this);
  SendRequest();
  onCheckStarted.Raise();
}

void NftPurchaseStatusCheck::StopChecking() {
  BreakCheck();
  onCheckStoped.Raise();
}

void NftPurchaseStatusCheck::EndAlone() {
  if (isAlone_) Destroy(&Owner());
}

void NftPurchaseStatusCheck::BreakCheck() {
  isChecking_ = false;
  std::erase(checking_, this);
  purchaseRequest->ForceStop();
}

void NftPurchaseStatusCheck::SendRequest() {
  // While the one who ordered isn't here, nothing is sent and the delay starts anew.
  if (!asker_.IsHere()) return AskLater();
  purchaseRequest->ForceStop();
  purchaseRequest->OrderId = purchaseId_;
  purchaseRequest->Send();
}

void NftPurchaseStatusCheck::InvokeStatusRequest() {
  if (!isChecking_) return;
  constexpr int kForbidden = 403;  // perhaps by something between here and the backend
  const auto& outcome = purchaseRequest->outcome();
  // A refusal with status 404 ends the check; one with 403, or a failure that is no refusal, is
  // followed by another request.
  if (outcome.kind == session::Outcome::Refused && outcome.status != kForbidden) {
    StopChecking();
    return EndAlone();
  }
  AskLater();
}

void NftPurchaseStatusCheck::AskLater() {
  CancelCalls(&NftPurchaseStatusCheck::SendRequest);  // of an order before, or the same
  CallLater(&NftPurchaseStatusCheck::SendRequest, requestDelayInSeconds);
}

/// One answer serves all that follow the order.
void NftPurchaseStatusCheck::OnOrder(const PurchaseOrderResponse& response) {
  if (!isChecking_) return;
  if (!asker_.IsHere()) return AskLater();
  const int id = purchaseId_;
  // Walks a copy, since Take() can remove checks from the list, and compares with a saved id,
  // since a handler may turn this check to another order meanwhile. Only the check whose request
  // was answered tells of the end: three followers of one order give one toast.
  for (const auto& each : std::vector(checking_)) {
    if (each && each->purchaseId_ == id && IsOnSameSide(*each)) {
      each->Take(response, each == this);
    }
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
  isKnown_ = true;
  AskLater();
  // The first such answer sets the flag, so the polls after it stay quiet.
  if (!tellsOfNewOrder || std::exchange(hasToldOfOrder_, true)) return;
  session::ShowToast(NotificationType::Success, AppConstants::OrderCreated);
}

void NftPurchaseStatusCheck::OnOrderEnded(int id, bool isPaid, bool tellsOfEnd) {
  // Stops before raising the result, so a handler can start the next order without having it
  // stopped here.
  StopChecking();
  (isPaid ? onPaymentSuccess : onPaymentExpired).Raise(id);
  EndAlone();
  if (!tellsOfEnd) return;
  TellOfEnd(isPaid);
  OnAnyEnded.Raise();
}

}  // namespace zevrin::commerce
