#pragma once

namespace zevrin::map::places {

/// Makes this room's components known to scenes.
void RegisterPlacesTypes();

}  // namespace zevrin::map::places
