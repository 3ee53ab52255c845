#pragma once
#include <boost/describe/class.hpp>

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/sync/QuellinSync.h"

// What scenes want to do with networked objects without code.

namespace zevrin::rooms {

/// Asks for authority over a networked object and tells what comes of it.
class QuellinExt : public engine::Component {
 public:
  engine::Ref<quellin::sync::QuellinSync> sync;  // none: the nearest from its object upwards
  engine::Event<> OnInputAuthorityGranted;
  engine::Event<> OnStateAuthorityGranted;
  engine::Event<> OnAuthorityTransfered;

  void RequestFullAuthority() { Request(quellin::AuthorityType::Full); }
  /// Of a thing without inputs all.
  void RequestInputAuthority() {
    Request(sync->Input() ? quellin::AuthorityType::Input : quellin::AuthorityType::Full);
  }
  void RequestStateAuthority() { Request(quellin::AuthorityType::State); }
  /// Asks for it if it has gone, or was asked for in vain, as while it was changing hands.
  void KeepFullAuthority();
  void AbandonAuthority();
  // Answer somebody who asks for it, with what OnAuthorityRequest of the object tells.
  void AcceptRequest(const quellin::sync::AuthorityRequest& request) { request.Accept(); }
  void RejectRequest(const quellin::sync::AuthorityRequest& request) { request.Reject(); }

 protected:
  void WhenCreated() override;

 private:
  void Request(quellin::AuthorityType type) { sync->RequestAuthority(type); }
  void TellInputAuthority() { OnInputAuthorityGranted.Raise(); }
  void TellStateAuthority() { OnStateAuthorityGranted.Raise(); }
  void TellTransfer() { OnAuthorityTransfered.Raise(); }
  void WhenRejected(quellin::AuthorityType type);
};
BOOST_DESCRIBE_STRUCT(QuellinExt, (),
                      (sync, OnInputAuthorityGranted, OnStateAuthorityGranted,
                       OnAuthorityTransfered, RequestFullAuthority, RequestInputAuthority,
                       RequestStateAuthority, KeepFullAuthority, AbandonAuthority, AcceptRequest,
                       RejectRequest))

/// Lets whoever decides over a networked object do something.
class QuellinVoidCommand : public engine::Component {
 public:
  engine::Ref<quellin::sync::QuellinSync> sync;  // none: the nearest from its object upwards
  engine::Event<> onCommandExecuted;
  /// What the command switches over, if it does just that. Then it is seen whether somebody has
  /// heard it, and if nobody has, since his line had ended, this client does it in the end.
  engine::Ref<engine::SceneObject> switched;

  void SendCommandToAuthority();
  void ExecuteCommand();

 protected:
  void WhenCreated() override;

 private:
  engine::Task<> SendLater(double seconds);
  engine::Routine SeeToIt(bool wished, double earliest);
  engine::Task<> WhenSeenTo() const;

  engine::RunningRoutine seeingToIt_;
  double sentAt_ = 0;
  double isSeenAt_ = 0;  // what was done last
  bool isOneWaiting_ = false;
};
BOOST_DESCRIBE_STRUCT(QuellinVoidCommand, (),
                      (sync, onCommandExecuted, switched, SendCommandToAuthority))

/// Tells whether this client decides over a networked object: when it comes to, also after an
/// outage, and when asked.
class StateAuthorityEventsBehaviour : public engine::Component {
 public:
  engine::Ref<quellin::sync::QuellinSync> sync;  // none: the nearest from its object upwards
  engine::Event<> StartedAsOwner;                // also when nobody else is there
  engine::Event<> StartedAsClient;
  bool notAfterOutage = false;  // for what is done once, and not with each connection

  void InvokeEvents();

 protected:
  void WhenCreated() override;

 private:
  void WhenOwner();
  void WhenRemote() { isOwner_ = false; }

  bool isOwner_ = false;
};
BOOST_DESCRIBE_STRUCT(StateAuthorityEventsBehaviour, (),
                      (sync, StartedAsOwner, StartedAsClient, notAfterOutage, InvokeEvents))

/// Tells a scene the time that all clients share, in seconds, whenever it is connected.
class QuellinNetworkTimeReplicator : public engine::Component {
 public:
  engine::Ref<quellin::bridge::QuellinBridge> bridge;  // none: that of its scene, if it has one
  engine::Event<double> onSyncTime;

  void SyncTime() {
    if (bridge) onSyncTime.Raise(bridge->NetworkTimeAsDouble());
  }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(QuellinNetworkTimeReplicator, (), (bridge, onSyncTime, SyncTime))

}  // namespace zevrin::rooms
