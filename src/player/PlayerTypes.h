#pragma once

namespace zevrin::player {

/// Enters this room's components into the registry.
void RegisterPlayerTypes();

}  // namespace zevrin::player
