/*
 * Registers the components for touch and pointers, and queues two pieces of work for the program's
 * start. Nothing is applied at once: the device's layout and the wheel's correction wait for their
 * stages.
 */
#include "player/touch/TouchTypes.h"

#include "engine/platform/Application.h"
#include "engine/scene/ForSpaces.h"
#include "player/touch/CustomDeviceOnScreen.h"
#include "player/touch/GesturePanels.h"
#include "player/touch/OnScreenSticks.h"
#include "player/touch/PointerSettings.h"
#include "player/touch/TargetLookRotationY.h"

namespace zevrin::player::touch {

using namespace engine;

void RegisterTouchTypes() {
  Types::Add<SpatialController>();
  Types::Add<SimulatePointerSetting>();
  Types::Add<WebGLScrollSpeedFix>();
  Application::AtStart(StartStage::BeforeFirstScene, "On-screen device",
                       CustomDeviceOnScreen::RegisterLayout);
  // By then the first scene's event systems exist, and Begin reaches them directly; later scenes
  // are handled as they load.
  Application::AtStart(StartStage::AfterFirstScene, "Speed of the wheel",
                       InputSystemUIScrollDeltaFix::Begin);

  const engine::ForSpaces rest;
  // The stick casts its transform to a RectTransform by reference, which throws for any other
  // kind.
  Types::Add<OnScreenStickPanel>().OnlyLent().Requires<RectTransform>();
  Types::Add<OnScreenControlExt>();

  // The count is a method and not among the described members, so it is entered by hand.
  Types::Add<SwipePanelBehaviour>()
      .Requires<RectTransform>()
      .Property<&SwipePanelBehaviour::pointersCount>("pointersCount");
  Types::Add<TouchPanel>();
  Types::Add<RotationPanel>();
  Types::Add<PassOnPointerEvent>();
  Types::Add<ButtonOnPointerIvent>();
  Types::Add<TargetLookRotationY>();
}

}  // namespace zevrin::player::touch
