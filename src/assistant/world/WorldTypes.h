#pragma once

namespace zevrin::assistant::world {

/// Enters this module's types into the registry, tools with the names of their parameters.
void RegisterWorldTypes();

}  // namespace zevrin::assistant::world
