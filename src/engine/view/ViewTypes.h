#pragma once

namespace engine {

/// Enters this module's types and simple meshes into the registry and the drawing into the frame.
void RegisterViewTypes();

}  // namespace engine
