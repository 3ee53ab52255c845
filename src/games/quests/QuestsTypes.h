#pragma once

namespace zevrin::games::quests {

/// Makes this module's components known to scenes.
void RegisterQuestsTypes();

}  // namespace zevrin::games::quests
