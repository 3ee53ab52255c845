#pragma once

namespace zevrin::avatar::rig {

/// Enters this module's components into the registry.
void RegisterRigTypes();

}  // namespace zevrin::avatar::rig
