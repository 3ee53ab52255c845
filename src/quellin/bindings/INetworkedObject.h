#pragma once
#include "engine/math/Quaternion.h"
#include "quellin/foundation/Entity.h"

namespace engine {
class SceneObject;
}

namespace quellin::bindings {

/// A networked object as its bindings see it. Outlives them.
class INetworkedObject {
 public:
  /// Also while the object has no entity yet.
  virtual bool HasInputAuthority() const = 0;
  virtual bool HasParentWithQuellinSync() const = 0;

  // Its place: in the world, or below its networked parent.
  virtual engine::Vector3 GetQuellinPosition() const = 0;
  virtual engine::Quaternion GetQuellinRotation() const = 0;
  virtual engine::Vector3 GetQuellinLocalScale() const = 0;
  virtual void SetQuellinPosition(const engine::Vector3& position) = 0;
  virtual void SetQuellinRotation(const engine::Quaternion& rotation) = 0;
  virtual void SetQuellinLocalScale(const engine::Vector3& scale) = 0;

  /// Translate between scene objects and their entities. What has no counterpart gives none.
  virtual Entity EngineObjectToEntityId(const engine::SceneObject* object) const = 0;
  virtual engine::SceneObject* EntityIdToEngineObject(Entity entity) const = 0;

 protected:
  ~INetworkedObject() = default;
};

}  // namespace quellin::bindings
