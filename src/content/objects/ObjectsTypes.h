#pragma once

namespace zevrin::content::objects {

/// Makes this room's components known to scenes.
void RegisterObjectsTypes();

}  // namespace zevrin::content::objects
