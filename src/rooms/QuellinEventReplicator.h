/*
 * Carries an event from the client with input authority to the others. When created, the
 * replicator listens to sourceEvent; a raise there goes through ReplicateAction as a command, and
 * InvokeEventRemotely raises the same event at the receivers. The two methods test input authority
 * in opposite ways, which keeps an event from going round in circles.
 */
#pragma once
#include <boost/describe/class.hpp>

#include "engine/core/Console.h"
#include "engine/scene/MemberReference.h"
#include "quellin/sync/QuellinSync.h"

namespace zevrin::rooms {

/// Lets an event of another component that is raised at the player's client be raised at all
/// others, too:
///
///   {"type": "QuellinIntEventReplicator", "sourceEvent": {"of": "Lamp", "member": "OnDimmed"}}
///
/// Where somebody else steers the object, it stays at this client. Switching the replicator off
/// changes nothing.
template <class... Value>
class QuellinEventReplicator : public engine::Component {
 public:
  engine::MemberReference sourceEvent;

  /// Hears the event.
  void ReplicateAction(Value... value) {
    auto* sync = Owner().GetUpwards<quellin::sync::QuellinSync>(engine::Seen::All);
    const auto* bridge = sync ? sync->QuellinBridge() : nullptr;
    // What InvokeEventRemotely raises comes through here too, as this listener hangs on that same
    // event. Without input authority it ends here and is not sent again.
    if (!bridge || !bridge->IsConnected() || !sync->HasInputAuthority()) return;
    Tell("Sending", " to ");
    sync->commands.SendCommand(&QuellinEventReplicator::InvokeEventRemotely,
                               {.target = quellin::MessageTarget::Other, .receiver = this},
                               value...);
  }

  /// Arrives at the others.
  void InvokeEventRemotely(Value... value) {
    const auto* sync = Owner().GetUpwards<quellin::sync::QuellinSync>(engine::Seen::All);
    // A client that has input authority meanwhile must not raise the event: ReplicateAction would
    // take it for its own and send it on.
    if (!sync || sync->HasInputAuthority() || !sourceEvent.IsAssigned()) return;
    // For an int of 3 the fold gives "(3)"; without values just the empty string it starts with.
    Tell("Invoking", (std::string() + ... + quellin::TextOf("(", value, ")")) + " on ");
    Source().Raise(value...);
  }

 protected:
  explicit QuellinEventReplicator(std::string_view nameInLog) : nameInLog_(nameInLog) {}

  void WhenCreated() override {
    // Listening begins here alone, so sourceEvent must be assigned before the component is
    // created.
    if (!sourceEvent.IsAssigned()) return;
    Source().Add(this, &QuellinEventReplicator::ReplicateAction);
    Tell("Listening", " on ");
  }

 private:
  engine::Event<Value...>& Source() const { return sourceEvent.GetEvent<Value...>(); }

  void Tell(std::string_view what, std::string_view beforeObject) const {
    // Dereferences the target, so call it only where sourceEvent is known to be assigned.
    const engine::Object& source = *sourceEvent.target;
    const auto* component = dynamic_cast<const engine::Component*>(&source);
    engine::LogInfo(
        quellin::TextOf("[", nameInLog_, "] ", what, " ", engine::NameOf(typeid(source)), ".",
                        sourceEvent.name, beforeObject,
                        component ? component->Owner().name : source.Describe()),
        this);
  }

  // Owns no text: what is passed to the constructor must outlive the replicator, as the literals
  // below do.
  std::string_view nameInLog_;

  BOOST_DESCRIBE_CLASS(QuellinEventReplicator, (), (sourceEvent), (), ())
};

class QuellinVoidEventReplicator : public QuellinEventReplicator<> {
 public:
  QuellinVoidEventReplicator() : QuellinEventReplicator("VoidEventReplicator") {}
};
BOOST_DESCRIBE_STRUCT(QuellinVoidEventReplicator, (QuellinEventReplicator<>), ())

class QuellinBoolEventReplicator : public QuellinEventReplicator<bool> {
 public:
  QuellinBoolEventReplicator() : QuellinEventReplicator("BoolEventReplicator") {}
};
BOOST_DESCRIBE_STRUCT(QuellinBoolEventReplicator, (QuellinEventReplicator<bool>), ())

class QuellinIntEventReplicator : public QuellinEventReplicator<int> {
 public:
  QuellinIntEventReplicator() : QuellinEventReplicator("IntEventReplicator") {}
};
BOOST_DESCRIBE_STRUCT(QuellinIntEventReplicator, (QuellinEventReplicator<int>), ())

}  // namespace zevrin::rooms
