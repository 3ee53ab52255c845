#pragma once
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "games/course/CourseTypes.h"
#include "player/tests/PawnTest.h"

namespace zevrin::games::course {

using namespace engine;  // a test's own header

/// Counts how often events were raised.
struct Ear : Component {
  int heard = 0;
  void Hear() { ++heard; }
};

/// A floor, and on it the player of this client.
struct CourseTest : player::PawnTest {
  CourseTest() {
    RegisterSceneTypes();
    RegisterCourseTypes();
    pawn->Owner().tag = "Player";
    auto& controls = SceneObject::Make("Controls", &pawn->GetTransform());
    localInput = &SceneObject::Make("Local Input", &controls.GetTransform());
  }

  template <class Piece>
  Piece& Trigger(const Vector3& position, const Vector3& size = Vector3::one) {
    auto& box = Box(position, size);
    box.SetTrigger(true);
    return box.Owner().Add<Piece>();
  }
  template <class... Args>
  Ear& Listen(Event<Args...>& event) {
    auto& ear = world.Add<Ear>();
    event.Add(&ear, &Ear::Hear);
    return ear;
  }
  void GoTo(const Vector3& place) {
    pawn->GetTransform().SetPosition(place);
    world.Frames(3);
  }
  /// The greatest height of the player in the next seconds.
  float Peak(double seconds = 3) {
    float peak = 0;
    world.Until([&] { return peak = std::max(peak, At().y), false; }, seconds);
    return peak;
  }
  using PhysicsTest::At;
  Vector3 At() const { return PawnTest::At(); }

  Ref<SceneObject> localInput;
};

}  // namespace zevrin::games::course
