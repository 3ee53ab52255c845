#pragma once

namespace zevrin::map {

/// Makes this room's components known to scenes.
void RegisterMapTypes();

}  // namespace zevrin::map
