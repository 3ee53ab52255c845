#pragma once

namespace quellin::interpolation {

/// Enters this module's types into the registry, so that settings can be read from files.
void RegisterInterpolationTypes();

}  // namespace quellin::interpolation
