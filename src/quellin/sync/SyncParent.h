#pragma once
#include <optional>

#include "engine/core/Ref.h"
#include "quellin/foundation/Entity.h"

namespace engine {
class Transform;
}

namespace quellin::sync {

class QuellinSync;

/// The networked object that an object hangs on. Whoever decides over the object sends its parent;
/// the others follow.
class SyncParent {
 public:
  explicit SyncParent(QuellinSync& sync) : sync_(sync) {}

  /// None when the object hangs on no networked one.
  QuellinSync* ConnectedEntity() const { return connectedEntity_.Get(); }

  /// For whoever decides over the object: tells the others when the parent is another one.
  void SendConnectedEntity(double time);
  /// For the others: warns when somebody here has given the object a parent.
  void ValidateConnectedEntity();
  /// Takes up a parent that has arrived. Answers whether that changes anything; none when the
  /// parent's object is not there yet.
  std::optional<bool> ConnectedEntityChanged(const Entity& newParent);

  /// Hangs the object on something else, or on nothing, where it stands in the world.
  void SetParent(engine::Transform* parent);
  /// The object has its entity: it keeps the parent that it has.
  void Connected();
  void Reset();

 private:
  QuellinSync& sync_;
  engine::Ref<QuellinSync> connectedEntity_;
};

}  // namespace quellin::sync
