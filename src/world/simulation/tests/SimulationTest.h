/*
 * Gives the simulation tests a common base: a world in which the engine's and the simulation's
 * types are registered, with helpers to put objects and silent particle systems into it.
 */
#pragma once
#include <gmock/gmock.h>

#include "engine/input/InputTypes.h"
#include "engine/math/Random.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/testing/TestWorld.h"
#include "engine/view/ViewTypes.h"
#include "world/simulation/SimulationTypes.h"

namespace zevrin::world::simulation {

using namespace engine;

MATCHER_P(IsNear, place, "") {
  *result_listener << ToText(arg);
  return Distance(arg, place) < 0.02f;
}

struct SimulationTest : ::testing::Test {
  SimulationTest() {
    RegisterInputTypes();
    RegisterPhysicsTypes();
    RegisterViewTypes();
    RegisterSimulationTypes();
    // A fixed seed makes the random choices the same in each run.
    Random::Seed(1);
  }
  // A text left in the world's lines fails a test whose own checks have passed.
  ~SimulationTest() override { EXPECT_THAT(world.lines.Texts(), testing::IsEmpty()); }

  Transform& Put(const Vector3& position, Transform* parent = nullptr) {
    Transform& transform = SceneObject::Make("Place", parent).GetTransform();
    transform.SetLocalPosition(position);
    return transform;
  }
  /// One that throws out nothing by itself.
  ParticleSystem* Particles() {
    auto& system = world.Add<ParticleSystem>();
    system.Stop();
    return &system;
  }

  TestWorld world;
};

}  // namespace zevrin::world::simulation
