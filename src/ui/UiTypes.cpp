#include "ui/UiTypes.h"

#include "engine/scene/Types.h"
#include "ui/Animations.h"
#include "ui/AuthorizationInputFieldHandler.h"
#include "ui/BaseCanvasGroupUI.h"
#include "ui/CanvasUI.h"
#include "ui/ClickRelay.h"
#include "ui/LoadingCurtainUI.h"
#include "ui/NotificationUI.h"
#include "ui/PanelHandlerUI.h"
#include "ui/PanelSwitch.h"
#include "ui/PlayerPrefsStringSaver.h"

namespace zevrin::ui {

using engine::Types;

void RegisterUiTypes() {
  Types::Add<BasePanelUI>();
  Types::Add<BaseTabUI>();
  Types::Add<CanvasUI>();
  Types::Add<PanelHandlerUI>();
  Types::Add<SceneUIHandler>();
  Types::Add<ClickRelay>();  // so that its button can be copied
  Types::Add<PanelSwitch>();
  Types::Add<PanelSwitchButtonUI>();
  Types::Add<AuthorizationInputFieldHandler>();
  RegisterAnimations();

  Types::Add<LoadingCurtainUI>();
  Types::Add<LoadingCurtainCallHelper>();
  Types::Add<LoadingSlidesAnimation>();
  Types::Add<ScriptableSceneSlideIndexes>();
  Types::Add<PlayerPrefsStringSaver>();
  Types::Add<MapNotifications>();
  Types::Add<NotificationsPanelUI>();
  Types::Add<NotificationUI>();
}

}  // namespace zevrin::ui
