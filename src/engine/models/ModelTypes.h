#pragma once

namespace engine {

/// Enters this room's components into the registry.
void RegisterModelTypes();

}  // namespace engine
