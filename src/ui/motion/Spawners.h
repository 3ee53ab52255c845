#pragma once
#include <boost/describe/class.hpp>
#include <deque>

#include "engine/scene/SceneObject.h"

namespace zevrin::ui::motion {

/// Makes copies of a template where it stands, one after the other. When there are enough, the
/// oldest comes back instead.
class ObjectSpawner : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> prefab;
  float spawnCooldownSeconds = 0.5f;
  int maxInstances = 200;

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  void Spawn();

  std::deque<engine::Ref<engine::SceneObject>> spawned_;  // the oldest first
  double lastSpawnTime_ = 0;
};
BOOST_DESCRIBE_STRUCT(ObjectSpawner, (), (prefab, spawnCooldownSeconds, maxInstances))

/// For trying out a template: fills a square with copies, a metre apart, and then starts over.
class TestSpawner : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> prefab;
  engine::Ref<engine::Transform> targetTransform;  // the square lies to its right and ahead
  int rowWidth = 10;
  int spawnAmound = 1;  // with each call
  int spawnedCount = 0;

  void SpawnNext();
};
BOOST_DESCRIBE_STRUCT(TestSpawner, (),
                      (prefab, targetTransform, rowWidth, spawnAmound, spawnedCount, SpawnNext))

}  // namespace zevrin::ui::motion
