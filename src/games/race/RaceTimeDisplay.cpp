/*
 * Converts to whole milliseconds first, so a running time is written just like a stored one.
 */
#include "games/race/RaceTimeDisplay.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"
#include "games/race/RaceTime.h"

namespace zevrin::games::race {

void RaceTimeDisplay::Show(float seconds) {
  Owner().Need<engine::Label>().text = RaceTimeText(ToMilliseconds(seconds));
}

}  // namespace zevrin::games::race
