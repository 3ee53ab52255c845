#pragma once
#include <string_view>

namespace zevrin::world {

/// Where the camera that follows the player is, below his object.
inline constexpr std::string_view kFollowCameraPath =
    "Controls/Local Input/Main Camera/CM 3rdPerson Follow";

}  // namespace zevrin::world
