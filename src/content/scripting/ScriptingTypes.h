#pragma once

namespace zevrin::content::scripting {

/// Makes this module's components known to scenes.
void RegisterScriptingTypes();

}  // namespace zevrin::content::scripting
