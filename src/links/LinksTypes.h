#pragma once

namespace zevrin::links {

/// Makes the module's components known to scenes.
void RegisterLinksTypes();

}  // namespace zevrin::links
