#pragma once

namespace zevrin::player::building {

/// Enters this module's components into the registry.
void RegisterBuildingTypes();

}  // namespace zevrin::player::building
