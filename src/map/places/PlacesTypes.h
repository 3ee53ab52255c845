#pragma once

namespace zevrin::map::places {

/// Makes this module's components known to scenes.
void RegisterPlacesTypes();

}  // namespace zevrin::map::places
