#pragma once

namespace engine {

/// Enters this room's types into the registry. Each room with components has such a function; the
/// program and the tests call those they need before the first look-up.
void RegisterSceneTypes();

}  // namespace engine
