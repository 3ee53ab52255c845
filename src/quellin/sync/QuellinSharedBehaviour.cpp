/*
 * Makes the object that the services share on demand, and removes it with the last of them.
 */
#include "quellin/sync/QuellinSharedBehaviour.h"

#include <algorithm>

namespace quellin::sync {

engine::SceneObject& QuellinSharedBehaviourBase::SharedSceneObject() {
  if (!sharedSceneObject_) {
    sharedSceneObject_ = &engine::SceneObject::Make("quellin");
    sharedSceneObject_->KeepAcrossScenes();
  }
  return *sharedSceneObject_;
}

void QuellinSharedBehaviourBase::Dispose(QuellinSharedBehaviourBase& instance, bool immediate) {
  instance.isDisposed_ = true;
  engine::Object* doomed = &instance;
  // Destroyed services linger until the frame ends, so the marks are counted. Of two disposed in
  // one frame, the first removes itself, the second the whole object.
  if (std::ranges::all_of(instance.Owner().GetAll<QuellinSharedBehaviourBase>(),
                          &QuellinSharedBehaviourBase::isDisposed_)) {
    doomed = &instance.Owner();
    sharedSceneObject_ = nullptr;
  }
  immediate ? engine::DestroyNow(doomed) : engine::Destroy(doomed);
}

}  // namespace quellin::sync
