/*
 * Flies the drone through a fixed cycle: StartDrone, a takeoff routine, controlled flight,
 * LandDrone, a landing routine and FinishLanding, which readies it for the next start. The flags
 * for these phases decide which calls are obeyed. During controlled flight, frames apply the
 * sticks, while physics steps drain the battery, keep the body inside its area, set the velocity
 * and limit the roll. One texture links the drone's camera to the screens that show its picture.
 */
#include "world/solmare/DroneController.h"

#include "engine/core/Console.h"
#include "engine/input/LegacyInput.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/scene/Shown.h"
#include "engine/text/Format.h"
#include "engine/view/GpuTextures.h"
#include "world/solmare/AudioManager.h"
#include "world/solmare/DroneUIController.h"

namespace zevrin::world::solmare {

using namespace engine;

void ReleaseTarget(const Ref<Camera>& camera) {
  if (!camera || !camera->target) return;
  GpuTextures::Release(*camera->target);
  // Only the camera lets go of the texture. Other references to it stay, and AimCamera hands it
  // back at the next start.
  camera->target = nullptr;
}

void DroneController::WhenCreated() {
  // DroneUIController::Connect waits until this texture exists, so it has to be made even before
  // the first flight.
  if (!droneRenderTexture) {
    LogInfo("🟢 Erstelle neue RenderTexture...");
    MakeTexture();
  }
  if (droneCamera) {
    droneCamera->target = droneRenderTexture;
    LogInfo("🎥 Kamera-TargetTexture gesetzt!");
  }
  if (droneScreenRenderer) {
    droneScreenRenderer->OwnMaterial().textures["_MainTex"] = droneRenderTexture;
    LogInfo("📺 3D-Bildschirm bekommt die RenderTexture!");
  }
  HideDroneScreen();
  if (drone3DScreen) LogInfo("🔻 3D-Bildschirm ist deaktiviert.");
}

void DroneController::WhenStarted() {
  rb = Owner().Get<Rigidbody>();
  // EachPhysicsStep uses rb without a check, so a drone that lacks one is switched off here.
  if (!rb) {
    LogError("❌ Rigidbody fehlt am DroneController!");
    return SetEnabled(false);
  }
  // The drone hovers by itself, and a kinematic body wouldn't follow the velocity set in
  // EachPhysicsStep.
  rb->useGravity = rb->isKinematic = false;
  batteryLife = maxBatteryLife;
  // The centre of the area that InFlightArea allows, and the landing place if there is no pad.
  startPosition = GetTransform().Position();

  if (!droneRenderTexture) MakeTexture();
  if (AimCamera(false)) LogInfo("✅ Kamera-TargetTexture gesetzt!");
  HideDroneScreen();
  if (!drone3DScreen) {
    LogError("❌ drone3DScreen ist NULL!");
  } else if (FeedScreen()) {
    LogInfo("✅ 3D-Bildschirm Texture gesetzt!");
  }

  const bool isForced = droneUIController && droneUIController->forceMobileControls;
  if (!isForced) LogInfo("📱 Mobile Plattform erkannt!");
  if (droneUIController) droneUIController->ActivateMobileUI();
}

void DroneController::MakeTexture() {
  droneRenderTexture = &Texture::Make("Drone", 1920, 1080);
  // Holds only a texture made here, not one that was assigned from outside.
  ownTexture_ = ui::media::OwnedAsset<Texture>(droneRenderTexture);
}

bool DroneController::AimCamera(bool isOn) {
  if (!droneCamera) {
    LogError("❌ Drohnenkamera ist NULL!");
    return false;
  }
  droneCamera->target = droneRenderTexture;
  SetShown(droneCamera, isOn);
  return true;
}

bool DroneController::FeedScreen() {
  auto* screen = drone3DScreen->Get<Renderer>();
  if (!screen) {
    LogError("❌ Renderer für 3D-Bildschirm nicht gefunden!");
    return false;
  }
  screen->OwnMaterial().textures["_MainTex"] = droneRenderTexture;
  return true;
}

void DroneController::ShowDroneScreen() {
  SetShown(drone3DScreen, true);
}

void DroneController::HideDroneScreen() {
  SetShown(drone3DScreen, false);
}

void DroneController::StartDrone() {
  // StartPropellers sets isFlying during the takeoff already, so a second start is ignored from
  // the first call until the landing has finished.
  if (isFlying || isTakingOff || isLanding) return;
  isTakingOff = true;
  StartRoutine(TakeOff());
  StartPropellers();
  OnDroneStarted.Raise();
  ShowDroneScreen();

  if (!droneRenderTexture) {
    LogWarning("⚠️ RenderTexture war NULL! Erstelle eine neue.");
    MakeTexture();
  }
  if (AimCamera(true)) LogInfo("✅ Drohnenkamera aktiviert & RenderTexture gesetzt!");
  if (droneUIController) {
    droneUIController->ShowDroneScreen();
    droneUIController->ActivateMobileUI();
    LogInfo("✅ UI-Controller aktualisiert!");
  } else {
    LogError("❌ droneUIController ist NULL!");
  }
  if (!drone3DScreen) return LogError("❌ 3D-Bildschirm (drone3DScreen) ist NULL!");
  if (FeedScreen()) LogInfo("✅ 3D-Bildschirm aktiviert & RenderTexture zugewiesen!");
}

Routine DroneController::TakeOff() {
  isControlled = false;
  LogInfo(Format("🚁 Takeoff gestartet -> isControlled: {0}", isControlled));
  Transform& body = GetTransform();
  // The target has to lie inside the area. EachPhysicsStep puts the body back into it, so a point
  // outside might not be reached and the loop below wouldn't end. From a height of 8, 5 metres
  // more would be 13, which the default limit cuts to 10.
  const Vector3 target = InFlightArea(body.Position() + Vector3::up * takeoffHeight);
  while (Distance(body.Position(), target) > 0.1f) {
    // Covers a share of what is left, so it slows down and comes near the target without quite
    // arriving; hence the margin of 0.1. At 60 frames a second the share is 3 / 60, or 5%.
    body.SetPosition(Lerp(body.Position(), target, takeoffSpeed * FrameSeconds()));
    co_await NextFrame();
  }
  isControlled = isFlying = true;
  isTakingOff = false;
  LogInfo(Format("✅ Takeoff beendet -> isControlled: {0}, isFlying: {1}", isControlled, isFlying));
}

void DroneController::LandDrone() {
  // A drone that is still taking off isn't under control and doesn't obey. This also makes the
  // repeated calls from UseBattery harmless.
  if (isLanding || !isControlled) return;
  LogInfo("🚀 Drohne landet...");
  isLanding = true;
  isControlled = isFlying = false;
  manualMoveDirection = 0;  // a button that is still held would outrun the way home
  LogInfo(Format("❌ isControlled nach Landung: {0}", isControlled));
  if (droneUIController) droneUIController->ActivateDesktopUI();
  StartRoutine(Land());
  HideDroneScreen();
}

// Flies to 3 metres above the pad, or above the starting place, rests there, and then sinks at
// half speed. Above a pad at height 0 it goes down from 3 to 0.4.
Routine DroneController::Land() {
  const Vector3 pad = landingPad ? landingPad->Position() : startPosition;
  const Vector3 landingPoint = landingPad ? pad + Vector3::up * landingOffset : pad;
  co_await FlyTo(InFlightArea(pad + Vector3::up * 3), landingSpeed);
  co_await Delay(1.5);
  co_await FlyTo(InFlightArea(landingPoint), landingSpeed / 2);
  // FlyTo stops up to landingAccuracy short, so the rest of the way is set outright.
  GetTransform().SetPositionAndRotation(landingPoint, PadHeading());
  FinishLanding();
}

// Moves at a steady speed, 2 / 60 of a metre a frame at speed 2 and 60 frames a second, while the
// heading eases towards the pad's. It ends only near the target, so callers pass one inside the
// flight area.
Routine DroneController::FlyTo(Vector3 target, float speed) {
  Transform& body = GetTransform();
  while (Distance(body.Position(), target) > landingAccuracy) {
    body.SetPositionAndRotation(MoveTowards(body.Position(), target, speed * FrameSeconds()),
                                Lerp(body.Rotation(), PadHeading(), 2 * FrameSeconds()));
    co_await NextFrame();
  }
}

Quaternion DroneController::PadHeading() const {
  // Only the pad's turn about the vertical is used, so a tilted pad doesn't tilt the drone.
  return Quaternion::Euler(0, landingPad ? landingPad->Angles().y : 0, 0);
}

void DroneController::FinishLanding() {
  if (AudioManager::Instance) AudioManager::Instance->SwitchToPlayerAudio();
  OnDroneLanded.Raise();
  HideDroneScreen();
  // A listener to OnDroneLanded may have released it already; ReleaseTarget then finds no target
  // and does nothing.
  ReleaseTarget(droneCamera);
  StopPropellers();
  if (droneUIController) droneUIController->SetDroneReady(true);
  batteryLife = maxBatteryLife;
  OnBatteryUpdate.Raise(1);
  // Cleared last, so that a listener that calls StartDrone from one of the events above is refused
  // until the battery is full again.
  isLanding = false;
}

void DroneController::EachFrame() {
  if (isControlled) HandleJoystickInput();
}

void DroneController::HandleJoystickInput() {
  // The three sticks work together or not at all.
  if (!leftJoystickController || !rightJoystickController || !ascendJoystickController) return;
  MoveDrone(leftJoystickController->GetJoystickInput());
  RotateDrone(rightJoystickController->GetJoystickInput(), true);
  MoveDroneVertically(ascendJoystickController->GetJoystickInput().y);
}

void DroneController::HandleKeyboardAndMouseInput() {
  const float forward = LegacyInput::Axis("Vertical");
  std::abs(forward) <= 0.01f ? StopMovingDrone() : StartMovingDrone(forward);
  HandleMouseInput();
}

void DroneController::HandleMouseInput() {
  const auto degrees = [this](std::string_view axis) {
    // The mouse axis already tells how far it moved, so no frame time comes in. An axis of 3 at
    // speed 2 would be 6 degrees, which is cut to 2 a call.
    return std::clamp(LegacyInput::Axis(axis) * mouseRotationSpeed, -2.f, 2.f);
  };
  Turn(degrees("Mouse X"), -degrees("Mouse Y"));
}

void DroneController::MoveDrone(Vector2 movementInput) {
  if (!isControlled || !isFlying) return;
  Transform& body = GetTransform();
  // These are the body's own axes, so a drone that is pitched also climbs or sinks when it moves
  // forward.
  const Vector3 way = body.Forward() * movementInput.y + body.Right() * movementInput.x;
  body.Move(way * moveSpeed * FrameSeconds());
}

void DroneController::RotateDrone(Vector2 rotationInput, bool isJoystick) {
  if (!isControlled || !isFlying) return;
  // Half a deflection at 50 degrees a second turns it by 0.5 degrees in a frame of 0.02 seconds.
  const float step = (isJoystick ? joystickRotationSpeed : mouseRotationSpeed) * FrameSeconds();
  Turn(rotationInput.x * step, -rotationInput.y * step);
}

void DroneController::MoveDroneVertically(float verticalInput) {
  if (!isControlled || !isFlying) return;
  GetTransform().Move({0, verticalInput * ascendSpeed * FrameSeconds(), 0});
}

void DroneController::Turn(float yaw, float pitch) {
  GetTransform().Turn({0, yaw, 0}, true);
  GetTransform().Turn({pitch, 0, 0});
}

void DroneController::StartMovingDrone(float direction) {
  // Merely stored here; EachPhysicsStep turns it into velocity until it is set to 0.
  if (isControlled) manualMoveDirection = direction;
}

void DroneController::StopMovingDrone() {
  manualMoveDirection = 0;
  StartRoutine(Hold());
}

// The velocity fades only gradually after a stop. Putting the drone back to the same spot for half
// a second keeps it from drifting on meanwhile.
Routine DroneController::Hold() {
  const Vector3 position = GetTransform().Position();
  for (float passed = 0; passed < 0.5f; passed += FrameSeconds()) {
    GetTransform().SetPosition(position);
    co_await NextFrame();
  }
}

void DroneController::StartPropellers() {
  // The former routine has to go first, or two would turn the same angles. isFlying must be set
  // before SpinUp, whose loop depends on it.
  propellers_.Stop();
  isFlying = true;
  propellers_ = StartRoutine(SpinUp());
}

void DroneController::StopPropellers() {
  propellers_.Stop();
  isFlying = false;
  propellers_ = StartRoutine(SpinDown());
}

Routine DroneController::SpinUp() {
  // While isFlying holds, this goes on at full speed and doesn't end by itself; StopPropellers
  // ends it.
  for (float speed = 0; speed < propellerRotationSpeed || isFlying;) {
    speed = Lerp(speed, propellerRotationSpeed, 3 * FrameSeconds());
    TurnPropellers(speed);
    co_await NextFrame();
  }
}

Routine DroneController::SpinDown() {
  // Easing towards 0 doesn't arrive there, hence the limit of 0.1. From 500 that takes a little
  // under 3 seconds.
  for (float speed = propellerRotationSpeed; speed > 0.1f;) {
    speed = Lerp(speed, 0.f, 3 * FrameSeconds());
    TurnPropellers(speed);
    co_await NextFrame();
  }
  for (float* angle : PropellerAngles()) *angle = 0;
}

void DroneController::TurnPropellers(float speed) {
  for (float* angle : PropellerAngles()) *angle += speed * FrameSeconds();
}

std::vector<float*> DroneController::PropellerAngles() const {
  std::vector<float*> angles;
  for (const auto& propeller : propellerRenderers) {
    if (!propeller) continue;
    auto& numbers = propeller->OwnMaterial().numbers;
    // The check keeps the index operator from adding the number to a material that has none. The
    // pointers lead into the materials' own tables, so callers use them at once and don't keep
    // them.
    if (numbers.contains("_Rotation")) angles.push_back(&numbers["_Rotation"]);
  }
  return angles;
}

void DroneController::EachPhysicsStep() {
  // Comes first because it may start the landing, which sets manualMoveDirection to 0 before the
  // velocity is worked out below.
  UseBattery();
  Transform& body = GetTransform();
  const Vector3 allowed = InFlightArea(body.Position());
  if (allowed != body.Position()) body.SetPosition(allowed);

  const Vector3 ahead = (droneCamera ? droneCamera->GetTransform() : body).Forward();
  // Closes 6% of the gap in a step of 0.02 seconds. With a direction of 0 the same line brakes the
  // drone.
  rb->SetVelocity(
      Lerp(rb->Velocity(), ahead * manualMoveDirection * moveSpeed, 3 * FrameSeconds()));
  StabilizeRoll();
}

void DroneController::UseBattery() {
  if (isControlled) batteryLife -= FrameSeconds();
  const float share = batteryLife / maxBatteryLife;
  OnBatteryUpdate.Raise(Clamp01(share));
  // Empty is tested before low, as an empty battery meets both conditions. By default the low
  // warning begins with 18 of 120 seconds left.
  if (droneUIController && share <= 0) {
    droneUIController->ShowBatteryEmptyMessage();
  } else if (droneUIController && share <= 0.15f) {
    droneUIController->ShowBatteryLowMessage();
  }
  if (batteryLife <= 0) LandDrone();
}

// Limits the height first, then the distance from the start, which is measured on the level only.
// From a start at the origin, (30, 0, 0) becomes (20, 0, 0). A point too far out is drawn back
// along the straight line to the start.
Vector3 DroneController::InFlightArea(const Vector3& position) const {
  const float height = std::min(std::max(position.y, 0.f), maxFlightHeight);
  const Vector3 level{position.x, height, position.z};
  const Vector3 away = level - startPosition;
  if (Length(Vector2{away.x, away.z}) <= maxFlightDistance) return level;
  return startPosition + Normalized(away) * maxFlightDistance;
}

void DroneController::StabilizeRoll() {
  Transform& body = GetTransform();
  const Vector3 angles = body.Angles();
  // Measured as the shorter way round, so 350 degrees counts as 10. Righting stops once the roll
  // is back within the limit, not when it is upright.
  if (std::abs(DeltaAngle(0, angles.z)) <= maxRollAngle) return;
  body.SetRotation(Lerp(body.Rotation(), Quaternion::Euler(angles.x, angles.y, 0),
                        FrameSeconds() * rollStabilizationSpeed));
}

}  // namespace zevrin::world::solmare
