#include "quellin/sync/NetworkPool.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/sync/ActiveSceneScope.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

using engine::SceneObject;

constexpr int kMostInAdvance = 200;  // a space may ask for any number

QuellinSync* NetworkPool::Instantiate(const SpawnInfo& info) {
  CheckMaxSize();
  const auto rotation = info.rotation.value_or(engine::Quaternion::identity);
  while (!idle_.empty()) {
    QuellinSync* sync = idle_.back().Get();
    idle_.pop_back();
    if (!sync) continue;  // somebody destroyed it meanwhile
    sync->GetTransform().SetParent(nullptr);
    sync->GetTransform().SetPositionAndRotation(info.position, rotation);
    engine::Scenes::Move(sync->Owner(), engine::Scenes::Active());
    sync->departure.SetActive(true);
    return sync;
  }
  return engine::Copy(info.templateSync->Owner(), info.position, rotation).Get<QuellinSync>();
}

void NetworkPool::CheckMaxSize() const {
  if (maxSize < 1) throw std::invalid_argument("Max Size must be greater than 0");
}

void NetworkPool::Destroy(QuellinSync& sync) {
  if (std::ranges::find(idle_, &sync) != idle_.end()) {
    throw std::logic_error(
        "Trying to release an object that has already been released to the pool.");
  }
  sync.departure.ThrowAway();
  sync.departure.SetActive(false);
  if (sync.departure.IsOfScene()) return;  // it may come back, to its place there
  sync.quellinUUID.clear();                // another thing will be made of it
  if (!sync.preserveChildren) DropWhatHangsOn(sync);
  Park(sync);
}

/// It goes along with the object, as it does without a pool, and is no part of the next one.
void NetworkPool::DropWhatHangsOn(const QuellinSync& sync) {
  for (QuellinSync* each : sync.Owner().GetAllDownwards<QuellinSync>(engine::Seen::All)) {
    if (each != &sync && !each->isChildFromSyncGroup) engine::Destroy(&each->Owner());
  }
}

void NetworkPool::Park(QuellinSync& sync) {
  if (CountInactive() >= maxSize) {
    engine::Destroy(&sync.Owner());
    return;
  }
  sync.GetTransform().SetParent(&Container().GetTransform());
  idle_.push_back(&sync);
}

SceneObject& NetworkPool::Container() {
  if (!container_) {
    container_ = &SceneObject::Make(name_ + " (Pool)");
    container_->KeepAcrossScenes();
    container_->SetActive(false);  // whoever still knows one that waits can't switch it on
  }
  return *container_;
}

void NetworkPool::WarmUpInstantiator(IQuellinBridge& bridge, QuellinSyncConfig& config) {
  CheckMaxSize();
  name_ = config.name;
  if (isWarm_ || initialSize <= 0) return;
  isWarm_ = true;
  const auto loading = config.objectProvider->LoadAsset(config.id);
  const engine::Hold memory(this);
  loading.WhenDone([this, memory, loading, scene = bridge.InstantiationScene()] {
    const auto templateSync = loading.Result();
    if (!templateSync || !isWarm_) return;
    const ActiveSceneScope scope(scene);
    SceneObject& original = templateSync->Owner();
    const bool isActive = original.IsActive();
    original.SetActive(false);  // so that the copies sleep from the start
    const int count = std::min({initialSize, maxSize, kMostInAdvance});
    for (int i = 0; i < count; ++i) Park(*engine::Copy(original).Get<QuellinSync>());
    original.SetActive(isActive);
  });
}

void NetworkPool::OnApplicationQuit() {
  if (container_) engine::Destroy(container_.Get());
  idle_.clear();
  isWarm_ = false;
}

}  // namespace quellin::sync
