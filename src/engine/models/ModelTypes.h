#pragma once

namespace engine {

/// Enters this module's components into the registry.
void RegisterModelTypes();

}  // namespace engine
