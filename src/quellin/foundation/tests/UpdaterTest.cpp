/*
 * Checks that Updater steps what was registered last first, carries on after a step throws, and
 * forgets scene objects that have expired. Stepped is registered for exactly its own lifetime, so
 * making or destroying one inside a step changes the list under way.
 */
#include "quellin/foundation/Updater.h"

#include <gmock/gmock.h>

#include <functional>

#include "engine/core/CaughtLines.h"

namespace quellin {
namespace {

using testing::ElementsAre;

struct Stepped : IUpdatable {
  explicit Stepped(std::function<void()> step) : step(std::move(step)) {
    Updater::RegisterForUpdate(this);
  }
  ~Stepped() { Updater::DeregisterForUpdate(this); }
  void Update() override { step(); }
  std::function<void()> step;
};

TEST(Updater, StepsTheLastRegisteredFirstWhateverTheyDoMeanwhile) {
  const engine::CaughtLines lines;
  std::string steps;
  std::optional<Stepped> late;
  Stepped first([&] { steps += "1"; });
  auto second = std::make_unique<Stepped>([&] { steps += "2"; });
  Stepped third([&] {
    steps += "3";
    second.reset();
    if (!late) late.emplace([&] { steps += "4"; });
    throw std::runtime_error("tired");
  });
  // third runs first, ends second and throws; first still runs, while late has to wait, giving
  // "31". The next round adds "431".
  Updater::UpdateAll();
  EXPECT_EQ(steps, "31");
  EXPECT_THAT(lines.Texts(), ElementsAre("A step failed: tired"));
  Updater::UpdateAll();
  EXPECT_EQ(steps, "31431");
}

struct Networked : engine::Object, ILateUpdatable {
  void LateUpdate() override { ++steps; }
  int steps = 0;
};

TEST(Updater, ForgetsSceneObjectsThatAreGone) {
  auto* object = new Networked;
  // Keeps the memory after Expire, so that the steps can still be read.
  const engine::Hold memory(object);
  Updater::RegisterForLateUpdate(object);
  Updater::LateUpdateAll();
  Expire(object);
  Updater::LateUpdateAll();
  EXPECT_EQ(object->steps, 1);
}

}  // namespace
}  // namespace quellin
