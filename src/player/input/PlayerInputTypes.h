#pragma once

namespace zevrin::player::input {

/// Enters this module's components into the registry.
void RegisterPlayerInputTypes();

}  // namespace zevrin::player::input
