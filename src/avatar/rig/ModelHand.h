#pragma once
#include <vector>

#include "avatar/RpmHandDriver.h"
#include "avatar/rig/HandPlacement.h"

namespace zevrin::avatar::rig {

/// In a hand's own axes: z along its fingers, y to the side of the thumb.
engine::Quaternion LieOfFingers(const engine::Transform& hand);

/// A model's hand that bends its fingers as the built-in hand does. The bones of both have the same
/// names, but other axes.
class ModelHand {
 public:
  /// The model is at rest now.
  ModelHand(const RpmHandDriver& leader, engine::Transform& hand);

  /// One that is pinned to something lies there as the built-in one would. `pins` may be none.
  void Follow(const HumanoidTargetHandPlacement* pins) const;

 private:
  // Directions and rotations are in the axes of the model's hand.
  struct Bone {
    engine::Ref<engine::Transform> bone;  // none if the model lacks it
    engine::Ref<engine::Transform> leader, next;
    engine::Vector3 wayAtRest;  // from the leader to the next
    engine::Quaternion atRest;
  };

  engine::Ref<engine::Transform> hand_, leader_;
  engine::Quaternion fromLeader_;
  std::vector<Bone> bones_;
};

}  // namespace zevrin::avatar::rig
