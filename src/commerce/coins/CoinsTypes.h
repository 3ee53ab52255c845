#pragma once

namespace zevrin::commerce::coins {

/// Makes this room's components known to scenes.
void RegisterCoinsTypes();

}  // namespace zevrin::commerce::coins
