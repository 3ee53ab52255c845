#pragma once

namespace zevrin::content::objects {

/// Makes this module's components known to scenes.
void RegisterObjectsTypes();

}  // namespace zevrin::content::objects
