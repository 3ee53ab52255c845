#pragma once

namespace quellin::periphery::grapher {

/// Makes this module's components known by name.
void RegisterGrapherTypes();

}  // namespace quellin::periphery::grapher
