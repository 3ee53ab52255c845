#pragma once

namespace zevrin::commerce {

/// Makes this room's components known to scenes.
void RegisterCommerceTypes();

}  // namespace zevrin::commerce
