#pragma once

namespace zevrin::player::xr {

/// Enters this module's components into the registry.
void RegisterHeadsetTypes();

}  // namespace zevrin::player::xr
