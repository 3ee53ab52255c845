#pragma once
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/physics/LayerMask.h"

namespace zevrin::player::xr {

/// While it is enabled, the colliders of its object pass through some others.
class IgnoreColliders : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Collider>> ignoredColliders;
  engine::Ref<engine::Transform> collidersParent;
  bool findAllCollidersOnEnable = false;

  /// Fills the list with the active ones at and below the parent, if there is one.
  void FindColliders();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  std::vector<std::pair<engine::Ref<engine::Collider>, engine::Ref<engine::Collider>>> exempted_;
};
BOOST_DESCRIBE_STRUCT(IgnoreColliders, (),
                      (ignoredColliders, collidersParent, findAllCollidersOnEnable, FindColliders))

/// For trying things out: the capsule of its object passes for good through all that it overlaps or
/// has near its ends. Writes how many those are in each frame.
class ColliderOverlapTest : public engine::Component {
 public:
  static engine::LayerMask GetCollisionMask(const engine::SceneObject& object);

 protected:
  void EachFrame() override;
};

}  // namespace zevrin::player::xr
