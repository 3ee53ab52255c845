/*
 * Places copies of a template in the scene. ObjectSpawner does so by the clock and, at its limit,
 * moves its oldest copy instead of making another; TestSpawner fills a grid whenever it is called.
 */
#include "ui/motion/Spawners.h"

#include "engine/loop/Clock.h"

namespace zevrin::ui::motion {

using engine::Clock, engine::Transform;

void ObjectSpawner::WhenCreated() {
  lastSpawnTime_ = Clock::Now();
}

void ObjectSpawner::EachFrame() {
  if (Clock::Now() < lastSpawnTime_ + spawnCooldownSeconds) return;
  lastSpawnTime_ = Clock::Now();
  Spawn();
}

void ObjectSpawner::Spawn() {
  const Transform& own = GetTransform();
  // Copies destroyed elsewhere must not count towards the limit.
  std::erase_if(spawned_, [](const auto& copy) { return !copy; });
  if (std::ssize(spawned_) < maxInstances) {
    spawned_.emplace_back(&Copy(*prefab, own.Position(), own.Rotation()));
  } else if (!spawned_.empty()) {
    // The oldest goes to the back of the queue, as it is now the newest.
    spawned_.push_back(spawned_.front());
    spawned_.pop_front();
    Transform& oldest = spawned_.back()->GetTransform();
    oldest.SetLocalPosition(own.Position());
    oldest.SetLocalRotation(own.LocalRotation());
  }
}

void TestSpawner::SpawnNext() {
  const int width = std::max(rowWidth, 1);
  for (int i = 0; i < spawnAmound; ++i, ++spawnedCount) {
    // With a width of 10, number 23 lies at x 3, z 2; number 100 is back at 0, 0.
    const engine::Vector3Int place{spawnedCount % width, 0, spawnedCount / width % width};
    Copy(*prefab,
         targetTransform->Position() + targetTransform->ToWorldDirection(engine::Vector3(place)),
         prefab->GetTransform().Rotation());
  }
}

}  // namespace zevrin::ui::motion
