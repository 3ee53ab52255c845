#pragma once
#include "avatar/AvatarTypes.h"
#include "avatar/rig/RigTypes.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace zevrin::avatar::rig {

using namespace engine;  // a test's own header

struct RigTest : PhysicsTest {
  RigTest() {
    RegisterAnimationTypes();
    RegisterAvatarTypes();
    RegisterRigTypes();
  }

  static Transform& Make(const std::string& name, const Vector3& position = {},
                         Transform* parent = nullptr) {
    Transform& made = SceneObject::Make(name, parent).GetTransform();
    made.SetLocalPosition(position);
    return made;
  }

  /// The upper body of a model, 1.6 m up to the head, with the service's names but fewer bones.
  static SceneObject& MakeModel() {
    Transform& model = Make("Model");
    Transform& hips = Make("Hips", {0, 0.9f, 0}, &Make("Armature", {}, &model));
    Transform& spine = Make("Spine", {0, 0.1f, 0}, &hips);
    Make("Head", {0, 0.6f, 0}, &spine);
    for (const auto& [side, x] : {std::pair<std::string, float>{"Left", -1}, {"Right", 1}}) {
      Transform& arm = Make(side + "Arm", {0.2f * x, 0.4f, 0}, &spine);
      Make(side + "Hand", {0.25f * x, 0, 0}, &Make(side + "ForeArm", {0.25f * x, 0, 0}, &arm));
    }
    return model.Owner();
  }
};

}  // namespace zevrin::avatar::rig
