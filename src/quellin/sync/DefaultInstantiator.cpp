/*
 * Spawns by copying the template's scene object; on return destroys it, or only deactivates what
 * belongs to the scene.
 */
#include "quellin/sync/DefaultInstantiator.h"

#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

QuellinSync* DefaultInstantiator::Instantiate(const SpawnInfo& info) {
  // Without a rotation the copy stands unrotated.
  return engine::Copy(info.templateSync->Owner(), info.position,
                      info.rotation.value_or(engine::Quaternion::identity))
      .Get<QuellinSync>();
}

void DefaultInstantiator::Destroy(QuellinSync& sync) {
  if (sync.departure.IsOfScene()) {
    sync.departure.SetActive(false);
  } else {
    engine::Destroy(&sync.Owner());
  }
}

}  // namespace quellin::sync
