#pragma once

namespace quellin::sync {

/// Enters this module's types into the registry.
void RegisterSyncTypes();

}  // namespace quellin::sync
