#pragma once

namespace zevrin::session {

/// Makes this room's components known to scenes.
void RegisterSessionTypes();

}  // namespace zevrin::session
