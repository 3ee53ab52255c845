/*
 * Gives the motion tests a world in which the animation, physics, view and motion types are
 * registered, and helpers that place objects and compare positions.
 */
#pragma once
#include "engine/animation/AnimationTypes.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/ui/Camera.h"
#include "engine/view/ViewTypes.h"
#include "ui/motion/MotionTypes.h"
#include "ui/utility/tests/RelayTest.h"

namespace zevrin::ui::motion {

MATCHER_P(IsNear, place, "") {
  *result_listener << ToText(arg);
  return Length(arg - place) < 0.02f;
}
inline auto IsAt(float x, float y, float z) {
  return IsNear(engine::Vector3{x, y, z});
}

struct MotionTest : utility::RelayTest {
  MotionTest() {
    engine::RegisterAnimationTypes();
    engine::RegisterPhysicsTypes();
    engine::RegisterViewTypes();
    RegisterMotionTypes();
  }

  engine::Transform& Place(const engine::Vector3& position, std::string name = "Place") {
    auto& transform = engine::SceneObject::Make(std::move(name)).GetTransform();
    transform.SetPosition(position);
    return transform;
  }
  engine::Camera& MainCamera(const engine::Vector3& position = {}) {
    auto& object = Place(position, "Camera").Owner();
    // The tag marks this camera as the main one, for components that look for it.
    object.tag = "MainCamera";
    return object.Add<engine::Camera>();
  }
};

}  // namespace zevrin::ui::motion
