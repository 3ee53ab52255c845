#pragma once

namespace zevrin::map::houses {

/// Makes this room's components known to scenes.
void RegisterHousesTypes();

}  // namespace zevrin::map::houses
