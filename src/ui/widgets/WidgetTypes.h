#pragma once

namespace zevrin::ui::widgets {

/// Makes this room's components known to scene files.
void RegisterWidgetTypes();

}  // namespace zevrin::ui::widgets
