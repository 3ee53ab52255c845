/*
 * Keeps at most one loader active, the first in the list that initialises, and stops it before it
 * is deinitialised.
 */
#include "engine/xr/XRManager.h"

namespace engine {

Routine XRManager::InitializeLoader() {
  for (std::size_t i = 0; i < loaders.size() && !active_; ++i) {
    // Taken by index and held by a Ref of its own, since the list may change while the routine
    // waits.
    const Ref<XRLoader> loader = loaders[i];
    co_await NextFrame();
    Try(loader);
  }
}

void XRManager::InitializeLoaderSync() {
  for (const auto& loader : loaders) Try(loader);
}

void XRManager::Try(const Ref<XRLoader>& loader) {
  if (!active_ && loader && loader->Initialize()) active_ = loader;
}

void XRManager::DeinitializeLoader() {
  // Has to come first, as it needs active_ to reach the loader.
  StopSubsystems();
  if (const auto loader = std::exchange(active_, nullptr)) loader->Deinitialize();
}

void XRManager::StartSubsystems() {
  // Without a loader isRunning_ stays false, so a later call can still start one.
  if (active_ && !std::exchange(isRunning_, true)) active_->Start();
}

void XRManager::Vibrate(XRNode node, float strength, float seconds) {
  const XRManager* manager = Instance();
  if (manager && manager->isRunning_) manager->active_->Vibrate(node, strength, seconds);
}

void XRManager::StopSubsystems() {
  if (std::exchange(isRunning_, false) && active_) active_->Stop();
}

}  // namespace engine
