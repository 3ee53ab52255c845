#pragma once

namespace quellin::periphery::samples {

/// Makes this module's components known by name.
void RegisterSampleTypes();

}  // namespace quellin::periphery::samples
