/*
 * Copies a screen's template on the first opening, shows that copy again on later ones, and drops
 * it when closed or when each opening starts anew.
 */
#include "app/ScreenOnDemand.h"

#include "engine/scene/SceneFile.h"

namespace zevrin::app {

void ScreenOnDemand::Open() {
  if (startsAnew && screen_ && !screen_->IsActive()) engine::DestroyNow(screen_.Get());
  if (!screen_) {
    const auto* original = engine::Template(key);
    if (!original) return;
    screen_ = &engine::Copy(*original, &GetTransform());
  }
  screen_->SetActive(true);
}

void ScreenOnDemand::Close() {
  if (screen_) engine::Destroy(std::exchange(screen_, {}).Get());
}

}  // namespace zevrin::app
