#pragma once

namespace engine {

/// Enters this module's types and kinds of files into the registry and its work into the frame.
void RegisterUiTypes();

}  // namespace engine
