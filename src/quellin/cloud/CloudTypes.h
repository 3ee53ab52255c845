#pragma once

namespace quellin::cloud {

/// Enters this room's types into the registry.
void RegisterCloudTypes();

}  // namespace quellin::cloud
