#pragma once

namespace zevrin::player::touch {

/// Enters this module's components into the registry, and its work into the program's start.
void RegisterTouchTypes();

}  // namespace zevrin::player::touch
