#pragma once
#include <functional>
#include <optional>

#include "engine/math/Quaternion.h"
#include "engine/scene/Transform.h"
#include "quellin/foundation/Entity.h"
#include "quellin/foundation/Signal.h"

namespace quellin::sync {

class QuellinSync;

/// The networked object that an object hangs on. Whoever decides over the object sends its parent;
/// the others follow.
///
/// It hangs on that object itself. One with a QuellinNode may also hang on a child of it that is no
/// networked object.
class SyncParent {
 public:
  explicit SyncParent(QuellinSync& sync) : sync_(sync) {}

  /// None when the object hangs on no networked one.
  QuellinSync* ConnectedEntity() const { return connectedEntity_.Get(); }

  /// Hangs the object on a parent that has arrived, in place of the usual way.
  std::function<void(QuellinSync* newParent)> ConnectedEntityChangeOverride;
  /// This client has told the others of another parent: its networked object, or none.
  Signal<QuellinSync*> DidSendConnectedEntity;

  /// For whoever decides over the object: tells the others when the parent is another one.
  void SendConnectedEntity();
  /// For the others: warns when somebody here has given the object a parent.
  void ValidateConnectedEntity();
  /// Takes up a parent that has arrived. Answers whether that changes anything; none when the
  /// parent's object is not there yet, or is this one or below it.
  std::optional<bool> ConnectedEntityChanged(const Entity& newParent);

  /// Hangs the object on something else, or on nothing, where it stands in the world.
  void SetParent(engine::Transform* parent);
  /// Others may have taken it from where the scene has it, before this client came.
  void LeaveUnlessHeld();
  /// The object has its entity: it keeps the parent that it has.
  void Connected();
  /// Others decide from now on, also over the parent.
  void BecomesRemote();
  void Reset();

 private:
  /// What the others are told: the networked object, and where the parent is as seen from it.
  /// Nowhere else where that is the parent.
  struct Relation {
    Entity entity;
    engine::Vector3 position;
    engine::Quaternion rotation = engine::Quaternion::identity;
    engine::Vector3 scale;
    bool IsSameAs(const Relation& other) const;
  };

  engine::Transform* Above() const;
  QuellinSync* FindConnectedEntity() const;
  bool HangsWhereSceneHasIt() const;
  void UpdateConnectedEntity();
  void SendRelation();
  void Hang(QuellinSync* newParent);
  void MoveSamples(const engine::Transform* from, const engine::Transform* to, bool newestToo);

  using Parent = engine::Ref<engine::Transform>;

  QuellinSync& sync_;
  engine::Ref<QuellinSync> connectedEntity_;
  Parent lastSentParent_, lastReceivedParent_;
  std::optional<Parent> lastValidatedParent_;
  Relation lastSent_;
};

}  // namespace quellin::sync
