/*
 * Turns changes of authority into resets, events and component actions, and answers requests from
 * others. Three things outlast a call: until when a gain counts as wanted, until when an answer is
 * awaited, and the object's own mark in departure. A gain, a loss or a rejection ends both waits;
 * the deadlines otherwise just run out.
 */
#include "quellin/sync/SyncAuthority.h"

#include <algorithm>

#include "engine/loop/Clock.h"
#include "engine/scene/Types.h"
#include "quellin/sync/ComponentActions.h"
#include "quellin/sync/IQuellinInput.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

// State and input are compared separately, so gaining input while keeping state raises
// OnInputAuthority alone. Bindings and parent are brought up to date before any listener runs.
void SyncAuthority::OnAuthorityChanged(const AuthorityType& before, const AuthorityType& now) {
  if (before == now) {
    sync_.logger().Error(
        log::Error::ToolkitSyncOnAuthoritySameAuthority,
        TextOf(sync_.Owner().name, " tried to set the same authority type: ", before));
  }
  const bool hadState = ControlsState(before), hasState = ControlsState(now);
  const bool hadInput = ControlsInput(before), hasInput = ControlsInput(now);
  if (hasState != hadState) {
    // The wish counts for a limited time: after TakeInHand() at 100, authority gained at 114 makes
    // the object this client's own, at 116 no longer.
    const bool isWanted = sync_.departure.IsOwn() || engine::Clock::Now() < isWantedUntil_;
    if (hasState && isWanted) sync_.departure.SetOwn(true);
    isWantedUntil_ = 0;
    if (hasState) {
      // What this client sent in an earlier term says nothing about what the others have now.
      for (const auto& binding : sync_.Bindings()) binding->ResetLastSentData();
    } else {
      sync_.parent.BecomesRemote();
    }
    sync_.ResetInterpolation(hasState);
    awaitedUntil_ = 0;
  }
  OnBecomesAuthority(hasState && !hadState, hasInput && !hadInput);
  OnBecomesRemote(hadState && !hasState, hadInput && !hasInput);
  sync_.ConstructObjectName();
}

void SyncAuthority::OnBecomesAuthority(bool gainedStateAuthority, bool gainedInputAuthority) {
  if (gainedStateAuthority) {
    sync_.Raise("OnStateAuthority", sync_.OnStateAuthority);
    RunComponentActions(&ComponentAction::OnAuthority);
  }
  if (gainedInputAuthority) sync_.Raise("OnInputAuthority", sync_.OnInputAuthority);
}

void SyncAuthority::OnBecomesRemote(bool lostStateAuthority, bool lostInputAuthority) {
  if (lostStateAuthority) {
    sync_.Raise("OnStateRemote", sync_.OnStateRemote);
    RunComponentActions(&ComponentAction::OnRemote);
  }
  if (!lostInputAuthority) return;
  // Emptied before the event, so its listeners find no leftover input.
  if (sync_.Input() && sync_.Input()->Buffer()) sync_.Input()->Buffer()->Reset();
  sync_.Raise("OnInputRemote", sync_.OnInputRemote);
}

void SyncAuthority::TakeInHand() {
  constexpr double kUntilServerGivesUp = 15;  // seconds, on somebody whose line has ended
  isWantedUntil_ = engine::Clock::Now() + kUntilServerGivesUp;
}

void SyncAuthority::Await() {
  // Whoever decides over the object answers by then, or his connection has ended.
  constexpr double kLongestSilence = 6;  // seconds
  awaitedUntil_ = engine::Clock::Now() + kLongestSilence;
}

void SyncAuthority::HearOthers() {
  // It may have gone to somebody else just then, and nobody answers.
  constexpr double kPatience = 2;
  // Can shorten the wait but not extend it: with a deadline of 106, a call at 101 gives 103, and
  // one at 105 leaves 106.
  awaitedUntil_ = std::min(awaitedUntil_, engine::Clock::Now() + kPatience);
}

void SyncAuthority::WhenRejected(AuthorityType authorityType) {
  awaitedUntil_ = isWantedUntil_ = 0;
  sync_.departure.SetOwn(false);
  sync_.Raise("OnAuthorityRequestRejected", sync_.OnAuthorityRequestRejected, authorityType);
}

/// On the game's clock, by which a frame that hangs is short: what came meanwhile is read after it.
/// A body that is moved in physics steps is seldom quite where it was put, whoever does it.
bool SyncAuthority::IsAwaited() const {
  return engine::Clock::Now() < awaitedUntil_ && sync_.rigidbodyUpdateMode == RigidbodyMode::Direct;
}

void SyncAuthority::RunComponentActions(void (ComponentAction::*action)()) {
  // An action may destroy components later in the list; this keeps their memory, so IsAlive() can
  // still be asked.
  const engine::HoldAll memory;
  for (ComponentAction* each : sync_.Owner().GetAll<ComponentAction>()) {
    try {
      if (each->IsAlive()) (each->*action)();
    } catch (...) {
      const bool isAuthority = action == &ComponentAction::OnAuthority;
      sync_.logger().Error(log::Error::ToolkitSyncComponentActionException,
                           TextOf(engine::NameOf(typeid(*each)),
                                  isAuthority ? ".OnAuthority exception in handler "
                                              : ".OnRemote exception in handler: ",
                                  std::current_exception()));
    }
  }
}

// Without listeners the answer is given here at once; otherwise a listener has to respond. One
// that throws leads to a rejection, so the requester isn't left waiting.
void SyncAuthority::RaiseOnAuthorityRequested(const AuthorityRequest& request) {
  const std::size_t listeners = sync_.OnAuthorityRequest.Count();
  if (listeners == 0) return request.Respond(IsApproved(request));
  if (listeners > 1) {
    sync_.logger().Warning(log::Warning::ToolkitSyncAuthorityRequestMultipleListeners);
  }
  try {
    sync_.OnAuthorityRequest.Raise(request, &sync_);
  } catch (...) {
    sync_.HandleException("OnAuthorityRequest", std::current_exception());
    request.Reject();
  }
}

// Without a handler the object's setting decides; a handler that throws counts as a no.
bool SyncAuthority::IsApproved(const AuthorityRequest& request) {
  const auto handler = sync_.OnAuthorityRequested;  // it may remove itself
  if (!handler) return sync_.approveAuthorityTransferRequests;
  try {
    return handler(request.requesterID, request.authorityType, sync_);
  } catch (...) {
    sync_.HandleException("OnAuthorityRequested", std::current_exception());
    return false;
  }
}

}  // namespace quellin::sync
