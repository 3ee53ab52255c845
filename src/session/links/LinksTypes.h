#pragma once

namespace zevrin::session::links {

/// Makes the room's components known to scenes.
void RegisterLinksTypes();

}  // namespace zevrin::session::links
