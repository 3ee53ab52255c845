#pragma once

namespace zevrin::games {

/// Makes this room's components known to scenes.
void RegisterGamesTypes();

}  // namespace zevrin::games
