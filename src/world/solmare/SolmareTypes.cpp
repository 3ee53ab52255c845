/*
 * Makes the components and shared events of this world known to the engine's type registry. Fields
 * are listed beside the classes, in their BOOST_DESCRIBE_STRUCT, while most method names are
 * attached here as text. A new component needs its own line in the one public function.
 */
#include "world/solmare/SolmareTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "world/solmare/AudioManager.h"
#include "world/solmare/Capture.h"
#include "world/solmare/DroneUIController.h"
#include "world/solmare/GameEvents.h"
#include "world/solmare/NightLights.h"
#include "world/solmare/PortalWithUVRotation.h"

namespace zevrin::world::solmare {

using namespace engine;

namespace {

// With its fields, these are more names than one description takes.
void RegisterDronePanel() {
  using Panel = DroneUIController;
  // The compiler checks the member pointer but not the text beside it, so renaming a method leaves
  // the old name in the string. Whatever looks methods up by name depends on that string.
  Types::Add<Panel>()
      .Method<&Panel::ShowStartPanel>("ShowStartPanel")
      .Method<&Panel::StayOnGround>("StayOnGround")
      .Method<&Panel::HideStartPanel>("HideStartPanel")
      .Method<&Panel::ActivateMobileUI>("ActivateMobileUI")
      .Method<&Panel::ActivateDesktopUI>("ActivateDesktopUI")
      .Method<&Panel::ShowDroneScreen>("ShowDroneScreen")
      .Method<&Panel::HideDroneScreen>("HideDroneScreen")
      .Method<&Panel::SetDroneReady>("SetDroneReady")
      .Method<&Panel::StartMovingForward>("StartMovingForward")
      .Method<&Panel::StartMovingBackward>("StartMovingBackward")
      .Method<&Panel::StopMovingDrone>("StopMovingDrone")
      .Method<&Panel::LandDrone>("LandDrone")
      .Method<&Panel::UpdateBatteryUI>("UpdateBatteryUI")
      .Method<&Panel::ShowBatteryLowMessage>("ShowBatteryLowMessage")
      .Method<&Panel::ShowBatteryEmptyMessage>("ShowBatteryEmptyMessage")
      .Method<&Panel::StopBatteryLowWarning>("StopBatteryLowWarning")
      .Method<&Panel::ResetBatteryUI>("ResetBatteryUI")
      .Method<&Panel::TakeScreenshot>("TakeScreenshot")
      .Method<&Panel::ToggleVideoRecording>("ToggleVideoRecording")
      .Method<&Panel::OnRecordingStart>("OnRecordingStart")
      .Method<&Panel::OnRecordingStop>("OnRecordingStop")
      .Method<&Panel::EnableFallbackMode>("EnableFallbackMode");
}

}  // namespace

void RegisterSolmareTypes() {
  // Nothing reads this object. It works through its lifetime, which spans the registrations below,
  // so it stays first.
  const engine::ForSpaces all;
  Types::Add<DroneController>().Property<&DroneController::IsFlying>("IsFlying");
  RegisterDronePanel();
  Types::Add<StartPanelTrigger>();
  Types::Add<AudioManager>();
  Types::Add<JoystickController>();
  Types::Add<PlayerController>();
  Types::Add<WebGLCapture>();
  Types::Add<WebGLManager>();

  Types::Add<GameEvent>().Method<&GameEvent::Invoke>("Invoke");
  // The template itself isn't registered, only its named classes. An event with another kind of
  // value needs a class of its own and a line here.
  Types::Add<GameEventBool>().Method<&GameEventBool::Invoke>("Invoke");
  Types::Add<GameEventFloat>().Method<&GameEventFloat::Invoke>("Invoke");

  Types::Add<PortalWithUVRotation>();
  Types::Add<FireflyFlicker>();
  Types::Add<FireflyFloat>();
  Types::Add<FireflyRotation>();
  Types::Add<ForestLightManager>();
  // Initialize is already named in the description in the header, so no Method call follows.
  Types::Add<ForestLightFlicker>();
  Types::Add<NeonGlow>();
  Types::Add<StarFieldWithBloom>();
}

}  // namespace zevrin::world::solmare
