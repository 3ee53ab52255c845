#pragma once
#include <boost/describe/class.hpp>

#include "quellin/sync/QuellinSync.h"

namespace zevrin::rooms {

/// Lets something that happens at the player's client happen at all others, too. In a scene, what
/// causes it calls ReplicateAction, and what comes of it listens to sourceEvent:
///
///   "OnClick": [{"to": ".", "on": "QuellinIntEventReplicator", "call": "ReplicateAction", "with":
///   5}]
///
/// Where somebody else steers the object, it happens at this client alone.
template <class... Value>
class QuellinEventReplicator : public engine::Component {
 public:
  engine::Event<Value...> sourceEvent;

  void ReplicateAction(Value... value) {
    sourceEvent.Raise(value...);
    auto* sync = Owner().Get<quellin::sync::QuellinSync>();
    const auto* bridge = sync ? sync->QuellinBridge() : nullptr;
    if (!bridge || !bridge->IsConnected() || !sync->HasInputAuthority()) return;
    sync->commands.SendCommand(&QuellinEventReplicator::InvokeEventRemotely,
                               {.target = quellin::MessageTarget::Other, .receiver = this},
                               value...);
  }

  /// Arrives at the others.
  void InvokeEventRemotely(Value... value) {
    const auto* sync = Owner().Get<quellin::sync::QuellinSync>();
    if (sync && !sync->HasInputAuthority()) sourceEvent.Raise(value...);
  }

  BOOST_DESCRIBE_CLASS(QuellinEventReplicator, (), (sourceEvent, ReplicateAction), (), ())
};

class QuellinVoidEventReplicator : public QuellinEventReplicator<> {};
BOOST_DESCRIBE_STRUCT(QuellinVoidEventReplicator, (QuellinEventReplicator<>), ())

class QuellinBoolEventReplicator : public QuellinEventReplicator<bool> {};
BOOST_DESCRIBE_STRUCT(QuellinBoolEventReplicator, (QuellinEventReplicator<bool>), ())

class QuellinIntEventReplicator : public QuellinEventReplicator<int> {};
BOOST_DESCRIBE_STRUCT(QuellinIntEventReplicator, (QuellinEventReplicator<int>), ())

}  // namespace zevrin::rooms
