#pragma once

namespace zevrin::player {

/// Enters this module's components into the registry.
void RegisterPlayerTypes();

}  // namespace zevrin::player
