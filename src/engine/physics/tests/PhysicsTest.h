/*
 * Gives a physics test its own world, makers for boxes, balls and bodies, and a matcher for
 * vectors that are nearly equal. The makers return references to components, so that a test can go
 * on changing them while their objects live.
 */
#pragma once
#include <gmock/gmock.h>

#include "engine/math/Random.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/SphereCollider.h"
#include "engine/testing/TestWorld.h"

namespace engine {

/// A world with things to bump into, each made in a line.
struct PhysicsTest : ::testing::Test {
  // The same seed before each test, so what one draws doesn't depend on which ran before it.
  PhysicsTest() {
    RegisterPhysicsTypes();
    Random::Seed(1);
  }

  BoxCollider& Box(const Vector3& position, const Vector3& size = Vector3::one) {
    auto& box = At<BoxCollider>(position);
    box.SetSize(size);
    return box;
  }
  /// Its top is at height 0.
  BoxCollider& Floor() { return Box({0, -0.5f, 0}, {100, 1, 100}); }

  SphereCollider& Ball(const Vector3& position, float radius = 0.5f) {
    auto& ball = At<SphereCollider>(position);
    ball.SetRadius(radius);
    return ball;
  }

  static Rigidbody& Body(const Collider& collider) { return collider.Owner().Add<Rigidbody>(); }

  template <class T>
  T& At(const Vector3& position) {
    auto& component = world.Add<T>();
    component.GetTransform().SetPosition(position);
    return component;
  }

  TestWorld world;
};

MATCHER_P2(IsNear, expected, tolerance, "is near " + ToText(expected)) {
  *result_listener << "which is " << ToText(arg);
  // A NaN in either vector fails, since no comparison with NaN holds.
  return Distance(arg, expected) <= tolerance;
}

}  // namespace engine
