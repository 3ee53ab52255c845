#pragma once

namespace zevrin::commerce {

/// Makes this module's components known to scenes.
void RegisterCommerceTypes();

/// Its requests alone: compiled with the others they take too long.
void RegisterCommerceRequestTypes();

}  // namespace zevrin::commerce
