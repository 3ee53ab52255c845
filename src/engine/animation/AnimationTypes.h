#pragma once

namespace engine {

/// Enters this module's types into the registry and its work into the frame.
void RegisterAnimationTypes();

}  // namespace engine
