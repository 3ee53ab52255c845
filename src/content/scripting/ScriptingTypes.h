#pragma once

namespace zevrin::content::scripting {

/// Makes this room's components known to scenes.
void RegisterScriptingTypes();

}  // namespace zevrin::content::scripting
