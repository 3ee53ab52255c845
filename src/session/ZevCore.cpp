/*
 * The first one created becomes Instance and its object outlives scene changes; a later one
 * destroys its own object and leaves Instance alone.
 */
#include "session/ZevCore.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::session {

void ZevCore::WhenCreated() {
  if (Instance) {
    engine::Destroy(&Owner());
    engine::LogInfo("[ZevCore] - Destroy copy! name: " + Owner().name, this);
  } else {
    Instance = this;
  }
  Owner().KeepAcrossScenes();
  engine::LogInfo("[ZevCore] - Awake! name: " + Owner().name, this);
}

}  // namespace zevrin::session
