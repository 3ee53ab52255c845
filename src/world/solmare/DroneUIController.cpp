/*
 * Ties the drone to what the person sees, hears and presses. Connect waits for the drone's
 * texture, then subscribes to its events and to the buttons. Opening the drone panel switches view
 * and sound to the drone, the start button launches it, and its landing event gives view, sound
 * and controls back to the player. In between, frames fit the picture and pass on the sticks.
 * Battery warnings, photos and the recording label run as routines beside this, and a trigger zone
 * offers the start panel.
 */
#include "world/solmare/DroneUIController.h"

#include <utility>

#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/scene/Shown.h"
#include "engine/text/Format.h"
#include "engine/ui/EventSystem.h"
#include "world/solmare/AudioManager.h"
#include "world/solmare/Capture.h"

namespace zevrin::world::solmare {

using namespace engine;

namespace {

// This label is also a state: ToggleVideoRecording compares the shown text with it.
constexpr char kDownloadVideo[] = "Download Video";

}  // namespace

Routine DroneUIController::Connect() {
  // Done before the wait, so the stick panel is right from the start. Everything below needs the
  // drone and its texture, and until they exist no button is bound.
  SetMobile(forceMobileControls);
  while (!droneController || !droneController->droneRenderTexture) co_await NextFrame();
  droneController->OnDroneStarted.Add(this, &DroneUIController::WhenDroneStarted);
  droneController->OnDroneLanded.Add(this, &DroneUIController::WhenDroneLanded);
  droneController->OnBatteryUpdate.Add(this, &DroneUIController::FillBatteryBar);

  droneRenderTexture = droneController->droneRenderTexture;
  if (droneCamera) {
    droneCamera->target = droneRenderTexture;
  } else {
    LogError("❌ Drohnenkamera ist NULL!");
  }
  if (droneUIScreen) {
    droneUIScreen->texture = droneRenderTexture;
  } else {
    LogError("❌ Drohnenbildschirm (droneUIScreen) ist NULL!");
  }
  SetShown(droneCamera, true);
  SetShown(droneUIScreen, true);

  BindButtons();
  if (AudioManager::Instance) {
    // The sound follows the event, so SwitchToDroneCamera needn't know the manager.
    OnSwitchedToDrone.Add(AudioManager::Instance.Get(), &AudioManager::SwitchToDroneAudio);
  } else {
    LogError(
        "❌ AudioManager.Instance ist NULL! Stelle sicher, dass der AudioManager in der Szene "
        "vorhanden ist.");
  }
  SetPanelsShown(false);
  OfferLanding(false);
}

void DroneUIController::BindButtons() {
  const auto bind = [this](const Ref<Button>& button, const char* name,
                           void (DroneUIController::*method)()) {
    // A missing button is logged, and the others are still bound.
    if (!button) return LogError(Format("❌ Button ist NULL: {0}", name));
    button->OnClick.Add(this, method);
  };
  bind(startButton, "startButton", &DroneUIController::ShowDronePanel);
  bind(exitButton, "exitButton", &DroneUIController::HideStartPanel);
  bind(droneStartButton, "droneStartButton", &DroneUIController::WhenStartPressed);
  bind(droneLandButton, "droneLandButton", &DroneUIController::WhenLandPressed);
  bind(screenshotButton, "screenshotButton", &DroneUIController::TakeScreenshot);
  bind(videoButton, "videoButton", &DroneUIController::ToggleVideoRecording);
}

void DroneUIController::ShowStartPanel() {
  if (!startPanel) return LogError("❌ StartPanel-Referenz fehlt im DroneUIController!");
  startPanel->SetActive(true);
}

void DroneUIController::HideStartPanel() {
  SetShown(startPanel, false);
}

void DroneUIController::ShowDronePanel() {
  LogInfo("📺 ShowDronePanel() wurde aufgerufen!");
  // Nothing has been changed yet, so a refusal leaves the start panel as it was.
  if (!isDroneReadyToStart)
    return LogWarning("❌ Drohne nicht bereit! Panel kann nicht aktiviert werden.");
  HideStartPanel();
  if (startPanel) {
    LogInfo("✅ startPanel deaktiviert!");
  } else {
    LogError("❌ startPanel ist NULL! UI-Referenz überprüfen.");
  }
  ResetBatteryUI();
  SetPanelsShown(true);
  SwitchToDroneCamera();
  OfferLanding(false);
  EventSystem::Select(nullptr);
}

void DroneUIController::SwitchToDroneCamera() {
  // Set before the drone flies, so that photos already come from its camera and GoBack can leave
  // the panel.
  isSteered_ = true;
  SetShown(playerCamera, false);
  SetShown(droneCamera, true);
  if (droneController) {
    const Ref<Texture> texture = droneController->droneRenderTexture;
    // ReleaseTarget took the texture from the camera at the last landing, so it has to be given
    // back.
    if (droneCamera && droneCamera->target != texture) {
      LogInfo("🔄 Aktualisiere targetTexture auf die richtige RenderTexture.");
      droneCamera->target = texture;
    }
    if (droneUIScreen) droneUIScreen->texture = texture;
    SetShown(droneUIScreen, true);
  }
  OnSwitchedToDrone.Raise();
}

void DroneUIController::SetPanelsShown(bool isShown) {
  SetShown(droneUIPanel, isShown);
  SetShown(joystickPanel, isShown && forceMobileControls);
}

void DroneUIController::SetMobile(bool isMobile) {
  SetShown(joystickPanel, isMobile);
  if (joystickController) joystickController->SetEnabled(isMobile);
}

// The two buttons exclude each other: one call shows one and hides the other.
void DroneUIController::OfferLanding(bool isOffered) {
  SetShown(droneStartButton, !isOffered);
  SetShown(droneLandButton, isOffered);
}

void DroneUIController::ShowDroneScreen() {
  if (!droneUIScreen || !droneController)
    return LogError("❌ UI-Drohnenbildschirm oder DroneController ist NULL!");
  droneUIScreen->texture = droneController->droneRenderTexture;
  LogInfo("✅ UI-Bildschirm nutzt jetzt die DroneController-RenderTexture.");
}

void DroneUIController::HideDroneScreen() {
  SetShown(droneUIScreen, false);
}

void DroneUIController::WhenStartPressed() {
  if (droneController) droneController->StartDrone();
  OfferLanding(true);
}

void DroneUIController::WhenLandPressed() {
  // A drone that obeys is landing as soon as this returns, so the check below tells whether it
  // did.
  LandDrone();
  // A drone that is still taking off doesn't obey, and then the button is needed again.
  if (droneController && droneController->IsLanding()) SetShown(droneLandButton, false);
}

void DroneUIController::WhenDroneStarted() {
  isDroneUIActive = isSteered_ = true;
  isDroneReadyToStart = false;
  // Otherwise the keys could move the player during the flight.
  if (playerController) playerController->SetEnabled(false);
}

void DroneUIController::WhenDroneLanded() {
  // A photo may still be waiting to bring the panel back. Without this, ShowPanelAgain would show
  // it after the landing.
  isHiddenForPhoto_ = false;
  isSteered_ = false;
  LogInfo("🚀 Drohne ist gelandet! Wechsel zurück zu Spieler UI & Kamera.");
  SetShown(playerCamera, true);
  SetShown(droneCamera, false);
  ReleaseTarget(droneCamera);
  SetPanelsShown(false);
  EventSystem::Select(nullptr);
  HideDroneScreen();
  // Comes before the check of the manager, whose early return would otherwise leave the player
  // without controls.
  if (playerController) playerController->SetEnabled(true);
  if (!AudioManager::Instance) {
    return LogError(
        "❌ AudioManager Instance ist NULL! Stelle sicher, dass er in der Szene existiert.");
  }
  LogInfo("🔊 Wechsel zu Spieler-Audio...");
  AudioManager::Instance->SwitchToPlayerAudio();
}

void DroneUIController::StartMovingForward() {
  if (droneController) droneController->StartMovingDrone(1);
}

void DroneUIController::StartMovingBackward() {
  if (droneController) droneController->StartMovingDrone(-1);
}

void DroneUIController::StopMovingDrone() {
  if (droneController) droneController->StopMovingDrone();
}

void DroneUIController::LandDrone() {
  if (droneController) droneController->LandDrone();
}

// Leaves the drone view without a flight by running the same steps as a landing. It does nothing
// while the drone is in the air or on its way down.
void DroneUIController::StayOnGround() {
  const bool isAway =
      !droneController || droneController->IsFlying() || droneController->IsLanding();
  if (!isAway) WhenDroneLanded();
}

bool DroneUIController::GoBack() {
  if (!IsSteered()) return false;
  // IsFlying is true during the takeoff as well. The request then counts as dealt with, although
  // the drone doesn't land yet.
  droneController->IsFlying() ? WhenLandPressed() : StayOnGround();
  return true;
}

/// Fills its place, of whatever shape that is.
void DroneUIController::FitScreen() {
  const Vector2 room = droneUIScreen->GetRect().Size();
  const auto& picture = droneUIScreen->texture;
  if (!picture || room.x <= 0 || room.y <= 0) return;
  // Cuts off what doesn't fit, evenly on both sides. For a square place and a picture of 1920 by
  // 1080 the share is 0.5625: that much of the width is seen, starting at 0.21875, and all of the
  // height.
  const float share = room.x / room.y * static_cast<float>(picture->Height()) /
                      static_cast<float>(picture->Width());
  const Vector2 seen{std::min(share, 1.0f), std::min(1 / share, 1.0f)};
  droneUIScreen->part = {(1 - seen.x) / 2, (1 - seen.y) / 2, seen.x, seen.y};
}

void DroneUIController::EachFrame() {
  if (droneUIScreen) FitScreen();
  if (!isDroneUIActive || !forceMobileControls) return;
  if (!leftJoystickController || !rightJoystickController || !droneController) return;
  const Vector2 move = leftJoystickController->GetJoystickInput();
  const Vector2 turn = rightJoystickController->GetJoystickInput();
  // The squared length spares a root; 0.01 stands for a deflection of 0.1. A stick at 0.05 gives
  // 0.0025 and is ignored.
  if (SquaredLength(move) > 0.01f) droneController->MoveDrone(move);
  if (SquaredLength(turn) > 0.01f) droneController->RotateDrone(turn, true);

  if (!ascendJoystickController || !ascendJoystickBackground) return;
  if (auto* scale = ascendJoystickBackground->Owner().Get<RawImage>()) {
    // This merely scrolls the picture behind the stick. The climbing itself happens in
    // DroneController::HandleJoystickInput.
    scale->part.y += scrollSpeed * ascendJoystickController->GetJoystickInput().y * FrameSeconds();
  }
}

void DroneUIController::FillBatteryBar(float share) {
  if (batteryBar) batteryBar->SetFillAmount(share);
}

void DroneUIController::UpdateBatteryUI(float batteryPercent) {
  if (!batteryBar) return;
  FillBatteryBar(batteryPercent);
  // The value is a share despite its name: 0.5 is logged as 50%.
  LogInfo(Format("🔋 Batterie UI erzwungen aktualisiert: {0}%", batteryBar->FillAmount() * 100));
}

void DroneUIController::ShowBatteryLowMessage() {
  // The drone calls this at each physics step while the battery is low, so a routine that is
  // already blinking must be left alone.
  if (!batteryLowWarningText || !batteryLowWarningIcon || blinking_.IsRunning()) return;
  blinking_ = StartRoutine(Blink());
}

Routine DroneUIController::Blink() {
  // Has no end of its own; StopBatteryLowWarning stops it.
  for (bool isShown = true;; isShown = !isShown) {
    SetLowWarningShown(isShown);
    co_await Delay(0.5);
  }
}

void DroneUIController::SetLowWarningShown(bool isShown) {
  SetShown(batteryLowWarningText, isShown);
  SetShown(batteryLowWarningIcon, isShown);
}

void DroneUIController::StopBatteryLowWarning() {
  // Stopped before hiding, as the routine could show the warning again. It may have been stopped
  // in either phase, so hiding is needed, too.
  blinking_.Stop();
  SetLowWarningShown(false);
}

// May be called step after step while the battery is empty, since it merely sets the same state
// again. ResetBatteryUI undoes it when the panel is next opened.
void DroneUIController::ShowBatteryEmptyMessage() {
  StopBatteryLowWarning();
  if (batteryWarningText) batteryWarningText->text = "No Power! Landing Drone!";
  SetShown(batteryWarningText, true);
  SetShown(batteryEmptyWarningIcon, true);
  SetShown(batteryActiveIcon, false);
}

void DroneUIController::ResetBatteryUI() {
  StopBatteryLowWarning();
  SetShown(batteryWarningText, false);
  SetShown(batteryEmptyWarningIcon, false);
  SetShown(batteryActiveIcon, true);
}

Routine DroneUIController::Photograph() {
  const bool isAskedFor = IsPhotoAskedFor();
  // While the drone is steered its camera takes the photo, and the panel can stay. Otherwise the
  // whole screen is taken, so the panel is hidden for a moment.
  const Ref<Camera> eye = isSteered_ ? droneCamera : nullptr;
  if (!eye && droneUIPanel && droneUIPanel->IsActive()) {
    // Remembers that the photo hid the panel, so that one hidden for another reason stays hidden.
    isHiddenForPhoto_ = true;
    droneUIPanel->SetActive(false);
  }
  co_await EndOfFrame();
  // A failed save must not end the routine here, or the panel would stay away. It just skips the
  // shutter sound, the flash and the message.
  const bool isSaved = Guarded("The screenshot", this, [&] {
    LogInfo("Screenshot gespeichert unter: " + SavePhoto(eye, isAskedFor));
  });
  co_await Delay(0.2);
  ShowPanelAgain();
  if (!isSaved) co_return;

  if (cameraShutterSound) cameraShutterSound->Play();
  if (flashEffect) flashEffect->color = Color::white;
  StartRoutine(FadeOut(screenshotTakenText, 1.5f));
  StartRoutine(FadeOut(flashEffect, 0.5f));
}

void DroneUIController::ShowPanelAgain() {
  if (std::exchange(isHiddenForPhoto_, false)) SetShown(droneUIPanel, true);
}

Routine DroneUIController::FadeOut(Ref<Graphic> graphic, float seconds) {
  SetShown(graphic, true);
  // The graphic is checked again after each wait, as it may be gone by then. Over 1.5 seconds the
  // opacity is about 0.67 after half a second.
  for (float passed = 0; graphic && passed < seconds; passed += FrameSeconds()) {
    graphic->color.a = 1 - passed / seconds;
    co_await NextFrame();
  }
  SetShown(graphic, false);
}

// The presses go round in a circle: one starts, the next stops and shows the download label, and
// the one after that resets label and timer, so that a further press starts again.
void DroneUIController::ToggleVideoRecording() {
  if (isRecording) return OnRecordingStop();
  if (!recordingTimerText || recordingTimerText->text != kDownloadVideo) return OnRecordingStart();
  recordingTimerText->text = "Stop Recording";
  recordingTimer = 0;
}

void DroneUIController::OnRecordingStart() {
  isRecording = true;
  recordingTimer = 0;
  SetRecordingText("Start Recording");
  // KeepTime notices a stop only when it next resumes. After a quick stop and start the old
  // routine would go on beside the new one, and the time would run twice as fast.
  timing_.Stop();
  timing_ = StartRoutine(KeepTime());
}

void DroneUIController::OnRecordingStop() {
  // Set before the label, and KeepTime checks it before it writes, so the time doesn't overwrite
  // the new text.
  isRecording = false;
  if (SetRecordingText(kDownloadVideo)) LogInfo("Text geändert auf: Download Video");
}

bool DroneUIController::SetRecordingText(const std::string& text) {
  if (!recordingTimerText) {
    LogError("recordingTimerText ist NULL!");
    return false;
  }
  recordingTimerText->text = text;
  return true;
}

Routine DroneUIController::KeepTime() {
  while (isRecording) {
    recordingTimer += FrameSeconds();
    if (recordingTimerText) {
      // 75.2 seconds are shown as 01:15.
      recordingTimerText->text =
          Format("{0:00}:{1:00}", FloorToInt(recordingTimer / 60), std::fmod(recordingTimer, 60.f));
    }
    co_await NextFrame();
  }
}

void DroneUIController::EnableFallbackMode() {
  LogWarning("⚠️ Videoaufnahme nicht unterstützt! Fallback-Modus aktiviert.");
}

void StartPanelTrigger::WhenCreated() {
  // The object needs a Collider, as it is used without a check.
  const Ref<Collider> zone = Owner().Get<Collider>();
  if (zone->IsTrigger()) return;
  zone->SetTrigger(true);
  LogWarning("⚠️ Collider war kein Trigger, wurde automatisch gesetzt.");
}

void StartPanelTrigger::WhenPlayerEntered(Collider&) {
  LogInfo("🚀 Start-Panel bleibt AUS, sobald die Drohne aktiviert ist.");
  const auto& panel = droneUIController->droneUIPanel;
  // Once the drone's panel is open, walking into the zone must not put the start panel over it.
  if (panel && panel->IsActive())
    return LogInfo("🛑 Start-Panel bleibt aus, da Drohnen UI bereits aktiv ist.");
  droneUIController->ShowStartPanel();
}

void StartPanelTrigger::WhenPlayerLeft() {
  LogInfo("🚪 Player hat den Trigger verlassen. StartPanel wird deaktiviert.");
  if (droneUIController) droneUIController->HideStartPanel();
}

}  // namespace zevrin::world::solmare
