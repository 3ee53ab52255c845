#pragma once

namespace zevrin::map {

/// Makes this module's components known to scenes.
void RegisterMapTypes();

}  // namespace zevrin::map
