#pragma once

namespace zevrin::ui::utility {

/// Makes this room's components known to scenes.
void RegisterUtilityTypes();

}  // namespace zevrin::ui::utility
