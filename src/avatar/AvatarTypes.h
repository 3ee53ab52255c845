#pragma once

namespace zevrin::avatar {

/// Enters this module's components into the registry.
void RegisterAvatarTypes();

}  // namespace zevrin::avatar
