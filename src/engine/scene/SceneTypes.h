#pragma once

namespace engine {

/// Enters this module's types into the registry. Each module with components has such a function;
/// the program and the tests call those they need before the first look-up.
void RegisterSceneTypes();

}  // namespace engine
