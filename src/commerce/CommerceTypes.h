#pragma once

namespace zevrin::commerce {

/// Makes this module's components known to scenes.
void RegisterCommerceTypes();

}  // namespace zevrin::commerce
