#pragma once

namespace zevrin::ui::motion {

/// Makes this module's components known to scenes.
void RegisterMotionTypes();

}  // namespace zevrin::ui::motion
