#pragma once

namespace engine {

/// Enters this module's types into the registry, and the steps of bodies into the frame.
void RegisterPhysicsTypes();

}  // namespace engine
