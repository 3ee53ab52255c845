/*
 * Sends a districts request again after a pause if it failed in a way that may pass.
 */
#include "map/MapDistrictsRequests.h"

#include "map/MapRequest.h"

namespace zevrin::map {

void DistrictsRequest::Finish(const engine::WebRequest& request) {
  RequestSender::Finish(request);
  if (IsAlive() && !outcome().IsDone() && MapRequest::MayWorkLater(request)) {
    CallLater(&DistrictsRequest::SendAgain, MapRequest::kPauseAfterFailure);
  }
}

void DistrictsRequest::SendAgain() {
  // Checked anew, since things may have changed during the pause.
  if (IsActiveAndEnabled() && !IsBusy() && !IsOutdated()) Send();
}

}  // namespace zevrin::map
