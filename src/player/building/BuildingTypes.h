#pragma once

namespace zevrin::player::building {

/// Enters this room's components into the registry.
void RegisterBuildingTypes();

}  // namespace zevrin::player::building
