/*
 * Works out which effect settings count at a place: volumes, sorted by priority, each give a share
 * from 0 to 1, and those above 0 pass on their profile's components.
 */
#include "engine/view/Volume.h"

#include <algorithm>

#include "engine/scene/Transform.h"

namespace engine {

float Volume::ShareAt(const Vector3& place) const {
  if (isGlobal) return Clamp01(weight);
  const Bounds box{{}, size / 2};
  const Vector3 own = GetTransform().ToLocalPoint(place);
  if (box.Contains(own)) return Clamp01(weight);
  const float away = Distance(place, GetTransform().ToWorldPoint(box.ClosestPoint(own)));
  // With a weight of 1 and a blendDistance of 2, a place 0.5 away gets 0.75. A blendDistance of 0
  // fails the comparison, so nothing is divided by it.
  return away < blendDistance ? Clamp01(weight) * (1 - away / blendDistance) : 0;
}

std::vector<std::pair<const VolumeComponent*, float>> Volume::CountingAt(const Vector3& place) {
  auto volumes = All();
  // Ascending, so that higher priorities are blended last; equal ones keep their order.
  std::ranges::stable_sort(volumes, {}, &Volume::priority);
  std::vector<std::pair<const VolumeComponent*, float>> counting;
  for (const Volume* volume : volumes) {
    const float share = volume->ShareAt(place);
    if (share <= 0 || !volume->sharedProfile) continue;
    for (const auto& component : volume->sharedProfile->components) {
      counting.emplace_back(component.Get(), share);
    }
  }
  return counting;
}

}  // namespace engine
