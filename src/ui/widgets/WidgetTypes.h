#pragma once

namespace zevrin::ui::widgets {

/// Makes this module's components known to scene files.
void RegisterWidgetTypes();

}  // namespace zevrin::ui::widgets
