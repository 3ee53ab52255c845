#pragma once

namespace zevrin::ui::utility {

/// Makes this module's components known to scenes.
void RegisterUtilityTypes();

}  // namespace zevrin::ui::utility
