/*
 * Writes a race time, given in seconds, into the Label of its own object.
 */
#include "games/RaceTimeDisplay.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Label.h"
#include "games/RaceTime.h"

namespace zevrin::games {

void RaceTimeDisplay::Show(float seconds) {
  Owner().Need<engine::Label>().text = RaceTimeText(ToMilliseconds(seconds));
}

}  // namespace zevrin::games
