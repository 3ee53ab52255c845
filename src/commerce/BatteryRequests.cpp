/*
 * Queues activations: Send notes further batteries while one is under way, and Finish drops the
 * finished one and starts the next, so the front of wished_ must stay the battery being activated.
 */
#include "commerce/BatteryRequests.h"

#include <algorithm>

namespace zevrin::commerce {

void BatteryActivatePostRequest::Send() {
  if (!IsBusy()) wished_.clear();
  const bool isWished = std::ranges::count(wished_, BatteryId) > 0;
  if (!IsBusy() || isWished) TransactionRequest::Send();
  if (IsBusy() && !isWished) wished_.push_back(BatteryId);
}

void BatteryActivatePostRequest::Finish(const engine::WebRequest& request) {
  TransactionRequest::Finish(request);
  if (!HasMore() || IsOutdated()) return;
  wished_.erase(wished_.begin());
  BatteryId = wished_.front();
  onSend.Raise();
  Start(CreateRequest());
}

}  // namespace zevrin::commerce
