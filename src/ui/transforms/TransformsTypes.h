#pragma once

namespace zevrin::ui::transforms {

/// Makes this module's components known to scenes.
void RegisterTransformsTypes();

}  // namespace zevrin::ui::transforms
