/*
 * Refuses a foreign component, with a warning that points to it, and lets all others pass.
 */
#include "engine/media/MayRecord.h"

#include "engine/core/Console.h"
#include "engine/scene/Component.h"
#include "engine/scene/Foreign.h"

namespace engine {

bool MayRecord(const Component& asking) {
  if (!Foreign::Is(asking)) return true;
  LogWarning("A space can't switch on microphone, camera or screen", &asking);
  return false;
}

}  // namespace engine
