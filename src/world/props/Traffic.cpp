/*
 * Staggers followers along their paths, sets them playing and then switches their objects off and
 * on, once at start.
 */
#include "world/props/Traffic.h"

namespace zevrin::world::props {

using namespace engine;

namespace {

void SpreadOut(const std::vector<Ref<SplineAnimate>>& followers,
               const std::array<float, 6>& offsets) {
  // The shorter list sets the limit: three followers get 0, 0.3 and 0.6.
  for (std::size_t i = 0; i < std::min(followers.size(), offsets.size()); ++i) {
    followers[i]->startOffset = offsets[i];
    followers[i]->Play();
  }
  // All go off before the first comes on again.
  for (const bool isActive : {false, true}) {
    for (const auto& follower : followers) follower->Owner().SetActive(isActive);
  }
}

}  // namespace

void CarController::WhenStarted() {
  SpreadOut(Cars, {0, 0.3f, 0.6f, 0, 0.3f, 0.6f});
}

void NPCController::WhenStarted() {
  SpreadOut(NPC, {0, 0.2f, 0.4f, 0.6f, 0.8f, 0.9f});
}

}  // namespace zevrin::world::props
