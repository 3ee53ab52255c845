/*
 * Switches the component off or destroys it, as one flag says; its object stays.
 */
#include "quellin/sync/QuellinSyncInstantiator.h"

#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

void QuellinSyncInstantiator::Destroy(QuellinSync& sync) {
  if (onDestroyBehaviour) {
    sync.SetEnabled(false);
  } else {
    engine::Destroy(&sync);
  }
}

}  // namespace quellin::sync
