/*
 * Provides the fixture, a counting component and a matcher for the tests of props. The constructor
 * registers the component types by which scenes in JSON name their parts, so Build can be called
 * from any test body. Helpers then find, place and equip objects in one shared test world, and at
 * the end the warnings logged must equal those the test announced.
 */
#pragma once
#include <gmock/gmock.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/animation/Animator.h"
#include "engine/media/MediaTypes.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/ViewTypes.h"
#include "world/PlayerTrigger.h"
#include "world/props/PropsTypes.h"

namespace zevrin::world::props {

// A component, so that events can be bound to its Add and the test can read how often they were
// raised.
struct Count : engine::Component {
  int times = 0;
  void Add() { ++times; }
};

struct PropsTest : testing::Test {
  PropsTest() {
    engine::RegisterSceneTypes();
    engine::RegisterAnimationTypes();
    engine::RegisterMediaTypes();
    engine::RegisterPhysicsTypes();
    engine::RegisterUiTypes();
    engine::RegisterViewTypes();
    RegisterPropsTypes();
  }
  // Compares number and order too, so a test without complaints fails on any warning.
  void TearDown() override { EXPECT_EQ(world.lines.Texts(engine::LogLevel::Warning), complaints); }

  void Build(const std::string& objects) {
    engine::Building building;
    engine::BuildObjects(engine::ParseJson("{\"objects\": [" + objects + "]}"), "Test");
    building.Finish();
  }
  template <class T>
  static T& Find(const std::string& name) {
    // The object must be active and have a T, for the result is dereferenced.
    const engine::Ref<engine::SceneObject> object = engine::Scenes::FindObject(name);
    return *engine::Ref<T>(object->Get<T>());
  }
  static bool IsSeen(const std::string& name) { return engine::Scenes::FindObject(name); }
  static engine::Transform& PlaceAt(const engine::Vector3& position) {
    auto& place = engine::SceneObject::Make("Place").GetTransform();
    place.SetPosition(position);
    return place;
  }
  /// Far from everything.
  static engine::Collider& Somebody(bool isOwn = true) {
    auto& person = PlaceAt({0, 500, 0}).Owner();
    person.tag = "Player";
    // Kinematic, so that he stays where a test puts him and doesn't fall.
    person.Add<engine::Rigidbody>().isKinematic = true;
    // The manager makes him the player of this client; without it he has the tag alone.
    if (isOwn) person.Add<InteractionManager>();
    return person.Add<engine::SphereCollider>();
  }
  static void GiveFlags(engine::Animator& animator, const std::vector<std::string>& names) {
    auto& controller = engine::Assets::Make<engine::AnimatorController>("Flags");
    // All start as false, so a flag found true was set by the code under test.
    for (const auto& name : names) controller.bools[name] = false;
    animator.SetController(&controller);
  }

  engine::TestWorld world;
  // Needs the world, which must therefore be declared before it.
  Count& count = world.Add<Count>();
  std::vector<std::string> complaints;  // that the test expects
};

MATCHER_P(IsAt, place, "") {
  // The slack of 0.06 allows for the last frame of a movement.
  return Distance(arg.Position(), place) < 0.06f;
}

}  // namespace zevrin::world::props
