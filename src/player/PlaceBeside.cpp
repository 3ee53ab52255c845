/*
 * Tries six places to the left and right of somebody in random order and returns the first that is
 * free of people, reachable and has a floor.
 */
#include "player/PlaceBeside.h"

#include <algorithm>
#include <array>

#include "engine/math/Random.h"
#include "engine/physics/Physics.h"

namespace zevrin::player {

using engine::Physics, engine::Vector3;

std::optional<Vector3> PlaceBeside(const engine::Transform& somebody,
                                   const std::vector<Vector3>& people) {
  constexpr float kRoom = 0.5f;  // metres
  const engine::Sought bodies(engine::LayerMask::all, engine::Triggers::Ignored);
  const Vector3 chest = somebody.Position() + Vector3::up;
  // Two who make way for each other at the same moment would meet again at the first free place.
  std::array steps{0.8f, -0.8f, 1.6f, -1.6f, 2.4f, -2.4f};
  // Each place is swapped with itself or a later one, which shuffles the array without repeating a
  // step.
  for (int i = 0, count = steps.size(); i < count; ++i) {
    std::swap(steps[i], steps[engine::Random::Range(i, count)]);
  }
  for (const float step : steps) {
    const Vector3 way = somebody.Right() * step, place = somebody.Position() + way;
    const bool isTaken = std::ranges::any_of(
        people, [&](const Vector3& person) { return Distance(person, place) < kRoom; });
    // The ray goes half a metre past the place: for a step of 0.8 it checks 1.3 metres, leaving
    // room for the body.
    if (isTaken || Physics::Raycast(chest, way, std::abs(step) + kRoom, bodies)) continue;
    // From 1 metre up, 1.2 down accepts a floor up to 0.2 below somebody's position.
    if (Physics::Raycast(chest + way, -Vector3::up, 1.2f, bodies)) return place;
  }
  return std::nullopt;
}

}  // namespace zevrin::player
