#pragma once
#include "quellin/sync/AuthorityRequest.h"

namespace quellin::sync {

class ComponentAction;
class QuellinSync;

/// Tells an object's listeners and component actions when this client comes to decide over it or no
/// longer does, and answers others who want to.
class SyncAuthority {
 public:
  explicit SyncAuthority(QuellinSync& sync) : sync_(sync) {}

  void OnAuthorityChanged(const AuthorityType& before, const AuthorityType& now);
  void OnBecomesAuthority(bool gainedStateAuthority, bool gainedInputAuthority);
  void OnBecomesRemote(bool lostStateAuthority, bool lostInputAuthority);

  void RaiseOnAuthorityRequested(const AuthorityRequest& request);

  /// Somebody wants the object in hand here. Once this client decides over it, it is his own: also
  /// if it comes to do so since whoever had it doesn't answer any more.
  void TakeInHand();
  /// This client has asked for authority over the object's state.
  void Await();
  void WhenRejected(AuthorityType authorityType);
  /// Somebody else has changed the object, or decides over it now.
  void HearOthers();
  /// Whether it has, and may still get an answer. Until then it keeps the values that it has given
  /// the object, and then they are there for all or not at all.
  bool IsAwaited() const;

 private:
  bool IsApproved(const AuthorityRequest& request);
  void RunComponentActions(void (ComponentAction::*action)());

  QuellinSync& sync_;
  double awaitedUntil_ = 0;  // on the game's clock
  double isWantedUntil_ = 0;
};

}  // namespace quellin::sync
