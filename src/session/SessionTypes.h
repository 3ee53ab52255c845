#pragma once

namespace zevrin::session {

/// Makes this module's components known to scenes.
void RegisterSessionTypes();

}  // namespace zevrin::session
