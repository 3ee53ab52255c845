#include "app/AllTypes.h"

#include "app/FirstComponents.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/input/InputTypes.h"
#include "engine/media/MediaTypes.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/UiTypes.h"
#include "session/SessionTypes.h"
#include "ui/UiTypes.h"

namespace zevrin::app {

void RegisterAllTypes() {
  engine::RegisterSceneTypes();
  engine::RegisterInputTypes();
  engine::RegisterAnimationTypes();
  engine::RegisterMediaTypes();
  engine::RegisterUiTypes();
  ui::RegisterUiTypes();
  session::RegisterSessionTypes();
  RegisterFirstComponents();
}

}  // namespace zevrin::app
