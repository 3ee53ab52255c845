/*
 * Enters the UI components and settings into the engine's type registry in a single call. The
 * entries fall into two groups, split by a ForSpaces object in the middle of the function, so the
 * place of a line decides its group.
 */
#include "ui/UiTypes.h"

#include "engine/scene/ForSpaces.h"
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
#include "ui/ShownNumber.h"

namespace zevrin::ui {

using engine::Types;

void RegisterUiTypes() {
  Types::Add<ClickRelay>();  // so that its button can be copied
  Types::Add<LoadingCurtainUI>();
  Types::Add<LoadingCurtainCallHelper>();
  Types::Add<LoadingSlidesAnimation>();
  Types::Add<ScriptableSceneSlideIndexes>();
  Types::Add<MapNotifications>();
  Types::Add<NotificationsPanelUI>();
  Types::Add<NotificationUI>();
  Types::Add<ShownNumber>();

  // Lives until the function returns, so the entries below are made while it exists and those
  // above are not, RegisterAnimations included. Put a new type on the side where it belongs.
  const engine::ForSpaces rest;
  Types::Add<BasePanelUI>();
  Types::Add<BaseTabUI>();
  Types::Add<CanvasUI>();
  Types::Add<PanelHandlerUI>();
  Types::Add<SceneUIHandler>();
  Types::Add<PanelSwitch>();
  Types::Add<PanelSwitchButtonUI>();
  RegisterAnimations();
  Types::Add<AuthorizationInputFieldHandler>();

  Types::Add<PlayerPrefsStringSaver>();
  Types::Add<ProgramStringSaver>().OnlyLent();
}

}  // namespace zevrin::ui
