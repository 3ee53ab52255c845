#pragma once

namespace engine {

/// Enters this module's components into the registry, and teaches Assets to load "*.actions.json".
void RegisterInputTypes();

}  // namespace engine
