#pragma once

namespace zevrin::commerce::coins {

/// Makes this module's components known to scenes.
void RegisterCoinsTypes();

}  // namespace zevrin::commerce::coins
