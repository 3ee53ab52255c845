#include "player/touch/TouchTypes.h"

#include "engine/platform/Application.h"
#include "player/touch/CustomDeviceOnScreen.h"
#include "player/touch/GesturePanels.h"
#include "player/touch/OnScreenSticks.h"
#include "player/touch/PointerSettings.h"
#include "player/touch/TargetLookRotationY.h"

namespace zevrin::player::touch {

using namespace engine;

void RegisterTouchTypes() {
  Types::Add<OnScreenStickPanel>().Requires<RectTransform>();
  Types::Add<SpatialController>();
  Types::Add<OnScreenControlExt>();

  Types::Add<SwipePanelBehaviour>()
      .Requires<RectTransform>()
      .Property<&SwipePanelBehaviour::pointersCount>("pointersCount");
  Types::Add<TouchPanel>();
  Types::Add<RotationPanel>();
  Types::Add<PassOnPointerEvent>();
  Types::Add<ButtonOnPointerIvent>();
  Types::Add<TargetLookRotationY>();

  Types::Add<SimulatePointerSetting>();
  Types::Add<WebGLScrollSpeedFix>();
  Application::AtStart(StartStage::BeforeFirstScene, "On-screen device",
                       CustomDeviceOnScreen::RegisterLayout);
  Application::AtStart(StartStage::AfterFirstScene, "Speed of the wheel",
                       InputSystemUIScrollDeltaFix::Begin);
}

}  // namespace zevrin::player::touch
