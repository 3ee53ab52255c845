#pragma once
#include "engine/media/AudioSource.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/interaction/Steerable.h"
#include "world/PlayerTrigger.h"
#include "world/solmare/DroneController.h"

namespace zevrin::world::solmare {

/// The screens of the drone. It hands view, sound and controls from the player to the drone, and
/// back after the landing. It must not sit on one of the panels, which it hides.
class DroneUIController : public player::interaction::Steerable {
 public:
  engine::Ref<DroneController> droneController;
  engine::Ref<PlayerController> playerController;
  engine::Ref<engine::Camera> playerCamera, droneCamera;
  engine::Ref<engine::Texture> droneRenderTexture;  // taken from the drone

  engine::Ref<engine::SceneObject> startPanel;
  engine::Ref<engine::Button> startButton, exitButton;
  engine::Ref<engine::SceneObject> droneUIPanel;
  engine::Ref<engine::Button> droneStartButton, droneLandButton, screenshotButton, videoButton;
  engine::Ref<engine::RawImage> droneUIScreen;

  /// Shows the sticks with the drone's panel, and steers by them. A drone that knows the same
  /// sticks then flies twice as fast.
  bool forceMobileControls = false;
  engine::Ref<engine::SceneObject> joystickPanel;
  engine::Ref<JoystickController> joystickController;  // switched with that panel
  engine::Ref<JoystickController> leftJoystickController, rightJoystickController,
      ascendJoystickController;
  engine::Ref<engine::RectTransform> ascendJoystickBackground;  // its raw image scrolls
  float scrollSpeed = 20;

  engine::Ref<engine::Image> batteryBar;
  engine::Ref<engine::Label> batteryWarningText, batteryLowWarningText;
  engine::Ref<engine::Image> batteryEmptyWarningIcon, batteryLowWarningIcon, batteryActiveIcon;

  engine::Ref<engine::Label> screenshotTakenText;
  engine::Ref<engine::Image> flashEffect;
  engine::Ref<engine::AudioSource> cameraShutterSound;

  engine::Ref<engine::Label> recordingTimerText;
  bool isRecording = false;
  float recordingTimer = 0;  // seconds

  engine::Event<> OnSwitchedToDrone;

  void ShowStartPanel();
  void HideStartPanel();
  void ActivateMobileUI() { SetMobile(true); }
  void ActivateDesktopUI() { SetMobile(false); }
  void ShowDroneScreen();
  void HideDroneScreen();
  void SetDroneReady(bool ready) { isDroneReadyToStart = ready; }
  /// From when its view is seen until it has landed.
  bool IsSteered() const override { return isSteered_ && droneController; }
  /// Lands, or gives the view back if it hasn't taken off.
  bool GoBack() override;

  // For the press and the release of buttons.
  void StartMovingForward();
  void StartMovingBackward();
  void StopMovingDrone();
  void LandDrone();
  /// Gives the view back to who hasn't taken off yet.
  void StayOnGround();

  /// 0 to 1.
  void UpdateBatteryUI(float batteryPercent);
  void ShowBatteryLowMessage();
  void ShowBatteryEmptyMessage();
  void StopBatteryLowWarning();
  void ResetBatteryUI();

  /// Saves what the drone sees, or else the screen. From that its panel is hidden meanwhile, and
  /// comes back unless the drone lands.
  void TakeScreenshot() { StartRoutine(Photograph()); }

  // These only keep the time; WebGLCapture is what takes frames.
  void ToggleVideoRecording();
  void OnRecordingStart();
  void OnRecordingStop();
  void EnableFallbackMode();

 protected:
  void WhenStarted() override { StartRoutine(Connect()); }
  void EachFrame() override;
  void WhenDisabled() override { ShowPanelAgain(); }

 private:
  engine::Routine Connect();
  void BindButtons();
  void ShowDronePanel();
  void SwitchToDroneCamera();
  void SetPanelsShown(bool isShown);
  void SetMobile(bool isMobile);
  void OfferLanding(bool isOffered);
  void FitScreen();
  void WhenStartPressed();
  void WhenLandPressed();
  void WhenDroneStarted();
  void WhenDroneLanded();

  void FillBatteryBar(float share);
  void SetLowWarningShown(bool isShown);
  engine::Routine Blink();
  engine::Routine Photograph();
  void ShowPanelAgain();
  engine::Routine FadeOut(engine::Ref<engine::Graphic> graphic, float seconds);
  bool SetRecordingText(const std::string& text);
  engine::Routine KeepTime();

  bool isDroneUIActive = false;  // since the first flight
  bool isDroneReadyToStart = true;
  bool isHiddenForPhoto_ = false;  // the drone's panel
  bool isSteered_ = false;
  engine::RunningRoutine blinking_, timing_;
};
BOOST_DESCRIBE_STRUCT(DroneUIController, (),
                      (droneController, playerController, playerCamera, droneCamera,
                       droneRenderTexture, startPanel, startButton, exitButton, droneUIPanel,
                       droneStartButton, droneLandButton, screenshotButton, videoButton,
                       droneUIScreen, forceMobileControls, joystickPanel, joystickController,
                       leftJoystickController, rightJoystickController, ascendJoystickController,
                       ascendJoystickBackground, scrollSpeed, batteryBar, batteryWarningText,
                       batteryLowWarningText, batteryEmptyWarningIcon, batteryLowWarningIcon,
                       batteryActiveIcon, screenshotTakenText, flashEffect, cameraShutterSound,
                       recordingTimerText, isRecording, recordingTimer))

/// Offers the drone to a player who stands in the collider of its object.
class StartPanelTrigger : public VisitorTrigger {
 public:
  engine::Ref<DroneUIController> droneUIController;

 protected:
  void WhenCreated() override;

 private:
  void WhenPlayerEntered(engine::Collider&) override;
  void WhenPlayerLeft() override;
};
BOOST_DESCRIBE_STRUCT(StartPanelTrigger, (), (droneUIController))

}  // namespace zevrin::world::solmare
