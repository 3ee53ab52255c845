#pragma once

namespace zevrin::games::quests {

/// Makes this room's components known to scenes.
void RegisterQuestsTypes();

}  // namespace zevrin::games::quests
