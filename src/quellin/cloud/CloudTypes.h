#pragma once

namespace quellin::cloud {

/// Enters this module's types into the registry.
void RegisterCloudTypes();

}  // namespace quellin::cloud
