#pragma once
#include "engine/physics/Rigidbody.h"
#include "engine/view/Renderer.h"
#include "ui/media/OwnedAsset.h"
#include "world/solmare/Controls.h"

namespace zevrin::world::solmare {

class DroneUIController;

/// Takes its texture from a camera, if there are both, and frees what was drawn on it.
void ReleaseTarget(const engine::Ref<engine::Camera>& camera);

/// A drone with a camera. It takes off and lands by itself; in between it is flown, near the place
/// where it first stood, for as long as its battery lasts. Its object needs a rigidbody.
class DroneController : public engine::Component {
 public:
  engine::Ref<DroneUIController> droneUIController;
  engine::Ref<engine::Camera> droneCamera;
  engine::Ref<engine::Texture> droneRenderTexture;  // what that sees; none: it makes one
  engine::Ref<engine::Renderer> droneScreenRenderer;
  engine::Ref<engine::SceneObject> drone3DScreen;            // is there during a flight
  engine::Ref<JoystickController> leftJoystickController;    // moves
  engine::Ref<JoystickController> rightJoystickController;   // turns
  engine::Ref<JoystickController> ascendJoystickController;  // climbs

  float moveSpeed = 10;  // metres a second
  float ascendSpeed = 5;
  float joystickRotationSpeed = 50;  // degrees a second
  float mouseRotationSpeed = 2;
  float maxRollAngle = 30;  // beyond which it rights itself
  float rollStabilizationSpeed = 2;
  float maxFlightHeight = 10;  // in the world
  float maxFlightDistance = 20;
  float maxBatteryLife = 120;  // seconds

  float takeoffHeight = 5;
  float takeoffSpeed = 3;  // the share of the rest of the way in a second
  engine::Ref<engine::Transform> landingPad;
  float landingOffset = 0.4f;  // above the pad
  float landingSpeed = 2;      // metres a second; half of it for the last part
  float landingAccuracy = 0.1f;

  std::vector<engine::Ref<engine::Renderer>> propellerRenderers;  // turned by their "_Rotation"
  float propellerRotationSpeed = 500;

  engine::Event<> OnDroneStarted, OnDroneLanded;
  engine::Event<float> OnBatteryUpdate;  // 0 to 1, each physics step

  void StartDrone();
  void LandDrone();
  bool IsFlying() const { return isFlying; }
  bool IsLanding() const { return isLanding; }

  // A frame's worth of flight, while it is under control.
  void MoveDrone(engine::Vector2 movementInput);
  void RotateDrone(engine::Vector2 rotationInput, bool isJoystick);
  void MoveDroneVertically(float verticalInput);
  void HandleJoystickInput();
  void HandleKeyboardAndMouseInput();
  void HandleMouseInput();

  /// Flies where the camera looks (1) or back (-1), until it is stopped.
  void StartMovingDrone(float direction);
  void StopMovingDrone();

  void StartPropellers();
  void StopPropellers();
  void ShowDroneScreen();
  void HideDroneScreen();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;
  void EachPhysicsStep() override;

 private:
  void MakeTexture();
  bool AimCamera(bool isOn);
  bool FeedScreen();

  engine::Routine TakeOff();
  engine::Routine Land();
  engine::Routine FlyTo(engine::Vector3 target, float speed);
  engine::Quaternion PadHeading() const;
  void FinishLanding();
  engine::Routine Hold();
  void Turn(float yaw, float pitch);

  engine::Routine SpinUp();
  engine::Routine SpinDown();
  void TurnPropellers(float speed);
  std::vector<float*> PropellerAngles() const;

  void UseBattery();
  engine::Vector3 InFlightArea(const engine::Vector3& position) const;
  void StabilizeRoll();

  engine::Ref<engine::Rigidbody> rb;
  ui::media::OwnedAsset<engine::Texture> ownTexture_;
  engine::Vector3 startPosition;
  float batteryLife = 0;
  float manualMoveDirection = 0;
  bool isTakingOff = false;
  bool isLanding = false;
  bool isControlled = false;  // from the end of the takeoff to the start of the landing
  bool isFlying = false;      // the same, with the takeoff
  engine::RunningRoutine propellers_;
};
BOOST_DESCRIBE_STRUCT(DroneController, (),
                      (droneUIController, droneCamera, droneRenderTexture, droneScreenRenderer,
                       drone3DScreen, leftJoystickController, rightJoystickController,
                       ascendJoystickController, moveSpeed, ascendSpeed, joystickRotationSpeed,
                       mouseRotationSpeed, maxRollAngle, rollStabilizationSpeed, maxFlightHeight,
                       maxFlightDistance, maxBatteryLife, takeoffHeight, takeoffSpeed, landingPad,
                       landingOffset, landingSpeed, landingAccuracy, propellerRenderers,
                       propellerRotationSpeed, StartDrone, LandDrone, MoveDrone, RotateDrone,
                       MoveDroneVertically, HandleJoystickInput, HandleKeyboardAndMouseInput,
                       HandleMouseInput, StartMovingDrone, StopMovingDrone, StartPropellers,
                       StopPropellers, ShowDroneScreen, HideDroneScreen))

}  // namespace zevrin::world::solmare
