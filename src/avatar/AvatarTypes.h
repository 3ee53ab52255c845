#pragma once

namespace zevrin::avatar {

/// Enters this room's components into the registry.
void RegisterAvatarTypes();

}  // namespace zevrin::avatar
