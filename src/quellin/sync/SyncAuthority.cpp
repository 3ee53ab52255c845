#include "quellin/sync/SyncAuthority.h"

#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

void SyncAuthority::OnAuthorityChanged(const AuthorityType& before, const AuthorityType& now) {
  const bool hadState = ControlsState(before), hasState = ControlsState(now);
  const bool hadInput = ControlsInput(before), hasInput = ControlsInput(now);
  if (hasState != hadState) {
    if (hasState) {
      for (const auto& binding : sync_.Bindings()) binding->ResetLastSentData();
    }
    sync_.ResetInterpolation(hasState);
  }
  OnBecomesAuthority(hasState && !hadState, hasInput && !hadInput);
  OnBecomesRemote(hadState && !hasState, hadInput && !hasInput);
  sync_.ConstructObjectName();
}

void SyncAuthority::OnBecomesAuthority(bool gainedStateAuthority, bool gainedInputAuthority) {
  if (gainedStateAuthority) sync_.Raise("OnStateAuthority", sync_.OnStateAuthority);
  if (gainedInputAuthority) sync_.Raise("OnInputAuthority", sync_.OnInputAuthority);
}

void SyncAuthority::OnBecomesRemote(bool lostStateAuthority, bool lostInputAuthority) {
  if (lostStateAuthority) sync_.Raise("OnStateRemote", sync_.OnStateRemote);
  if (lostInputAuthority) sync_.Raise("OnInputRemote", sync_.OnInputRemote);
}

void SyncAuthority::RaiseOnAuthorityRequested(const AuthorityRequest& request) {
  request.Respond(sync_.approveAuthorityTransferRequests);
}

}  // namespace quellin::sync
