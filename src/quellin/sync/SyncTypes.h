#pragma once

namespace quellin::sync {

/// Enters this room's types into the registry.
void RegisterSyncTypes();

}  // namespace quellin::sync
