#pragma once

namespace zevrin::player::interaction {

/// Enters this module's components into the registry.
void RegisterInteractionTypes();

}  // namespace zevrin::player::interaction
