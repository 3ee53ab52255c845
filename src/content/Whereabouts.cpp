/*
 * Asks the owning object for its scene's name at each call.
 */
#include "content/Whereabouts.h"

namespace zevrin::content {

std::string SceneNameData::SceneName() const {
  return Owner().GetScene().Name();
}

}  // namespace zevrin::content
