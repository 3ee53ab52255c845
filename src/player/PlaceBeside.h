#pragma once
#include <optional>
#include <vector>

#include "engine/scene/Transform.h"

namespace zevrin::player {

/// Where the floor goes on to a side of somebody, nothing is in the way, and nobody of these people
/// stands; none if there is no such place. One of several by chance.
std::optional<engine::Vector3> PlaceBeside(const engine::Transform& somebody,
                                           const std::vector<engine::Vector3>& people);

}  // namespace zevrin::player
