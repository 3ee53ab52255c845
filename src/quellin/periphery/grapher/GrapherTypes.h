#pragma once

namespace quellin::periphery::grapher {

/// Makes this room's components known by name.
void RegisterGrapherTypes();

}  // namespace quellin::periphery::grapher
