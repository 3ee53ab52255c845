#include "ui/UiTypes.h"

#include "engine/scene/Types.h"
#include "ui/BaseCanvasGroupUI.h"
#include "ui/CanvasUI.h"
#include "ui/LoadingCurtainUI.h"
#include "ui/PanelHandlerUI.h"

namespace zevrin::ui {

using engine::Types;

void RegisterUiTypes() {
  Types::Add<BasePanelUI>();
  Types::Add<BaseTabUI>();
  Types::Add<CanvasUI>();
  Types::Add<PanelHandlerUI>();
  Types::Add<SceneUIHandler>();

  Types::Add<LoadingCurtainUI>();
  Types::Add<LoadingCurtainCallHelper>();
  Types::Add<LoadingSlidesAnimation>();
  Types::Add<ScriptableSceneSlideIndexes>();
}

}  // namespace zevrin::ui
