// What a crowd costs the world of bodies in a frame, and what a look into it costs.
#include <benchmark/benchmark.h>

#include "engine/loop/Frame.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterMover.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneTypes.h"

namespace engine {
namespace {

// The crowd is half as many as the boxes: 500 avatars stand among 2 * 500 = 1000 boxes.
constexpr int kAvatars = 500;

struct Zone : Component, TriggerListener {
  int inside = 0;
  // Counting gives the callback an effect, so a step pays for a real call for each collider in the
  // zone.
  void EachStepInTrigger(Collider&) override { ++inside; }
};

BoxCollider& Box(const Vector3& position, const Vector3& size) {
  auto& box = SceneObject::Make("box").Add<BoxCollider>();
  box.SetSize(size);
  box.GetTransform().SetPosition(position);
  return box;
}

/// A floor with 1000 boxes on it, 500 avatars among them, and a zone that holds a fifth of all.
const std::vector<CharacterMover*>& Crowd() {
  // Built at the first call and then shared by the benchmarks here, so one of them finds the
  // avatars where the one before left them.
  static const auto avatars = [] {
    RegisterSceneTypes();
    RegisterPhysicsTypes();
    Scenes::SetActive(Scenes::Make("Crowd"));
    Box({0, -0.5f, 0}, {200, 1, 200});
    // 40 to a row, 4 apart: box 41 has column 1 and row 1, so it lands at x = -76, z = -76.
    for (int i = 0; i < 2 * kAvatars; ++i) {
      Box({static_cast<float>(i % 40) * 4 - 80, 1, static_cast<float>(i / 40) * 4 - 80},
          Vector3::one);
    }
    auto& zone = Box({}, {100, 4, 40});
    zone.SetTrigger(true);
    zone.Owner().Add<Zone>();
    std::vector<CharacterMover*> made;
    for (int i = 0; i < kAvatars; ++i) {
      auto& avatar = SceneObject::Make("avatar").Add<CharacterMover>();
      // The columns are those of the boxes, but the rows lie 2 off theirs: the first, at z = -38,
      // is halfway between box rows at -40 and -36. So nobody starts in the middle of a box.
      avatar.GetTransform().SetPosition(
          {static_cast<float>(i % 25) * 4 - 48, 1.01f, static_cast<float>(i / 25) * 4 - 38});
      made.push_back(&avatar);
    }
    return made;
  }();
  return avatars;
}

void FrameOfMovingAvatars(benchmark::State& state) {
  float way = 0.01f;
  for (auto _ : state) {
    // The sign flips with each frame: all avatars move, yet the crowd never drifts away from its
    // boxes.
    way = -way;
    for (CharacterMover* avatar : Crowd()) avatar->GetTransform().Move({way, 0, 0});
    Frame::Run(0.02);
  }
}
BENCHMARK(FrameOfMovingAvatars)->Unit(benchmark::kMicrosecond);

void MoveOnFoot(benchmark::State& state) {
  CharacterMover& avatar = *Crowd().front();
  float way = 0.05f;
  // The assignment turns the way round before each move, first to -0.05, then to 0.05.
  for (auto _ : state) avatar.Move({way = -way, 0, 0});
}
BENCHMARK(MoveOnFoot)->Unit(benchmark::kMicrosecond);

void Raycast(benchmark::State& state) {
  // Called ahead of the loop, so that building the world isn't timed. The result of the cast goes
  // to DoNotOptimize(), or the compiler might drop the work.
  Crowd();
  for (auto _ : state) benchmark::DoNotOptimize(Physics::Raycast({1, 5, 1}, {0.3f, -1, 0.2f}));
}
BENCHMARK(Raycast)->Unit(benchmark::kMicrosecond);

void SphereCastDown(benchmark::State& state) {
  Crowd();
  for (auto _ : state) {
    benchmark::DoNotOptimize(Physics::SphereCast({1, 2, 1}, 0.1f, {0, -1, 0}, 3));
  }
}
BENCHMARK(SphereCastDown)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
