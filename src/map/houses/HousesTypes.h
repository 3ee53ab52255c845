#pragma once

namespace zevrin::map::houses {

/// Makes this module's components known to scenes.
void RegisterHousesTypes();

}  // namespace zevrin::map::houses
