/*
 * Applies settings of components to the engine's global frame rate, physics, quality, screen and
 * sleep state. PowerManager measures the time since the last input in each frame and enters or
 * leaves its saving mode by it; the mode's flag lets the settings change only at the switch. The
 * other components pass their values on when they are enabled, called, or told of a focus change,
 * or in each frame.
 */
#include "ui/media/ScreenSettings.h"

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/LegacyInput.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Screen.h"
#include "engine/view/ViewSettings.h"

namespace zevrin::ui::media {

using namespace engine;

namespace {

// Moving the mouse without a button doesn't count. There may be no touchscreen.
bool IsSomebodyActive() {
  const auto* touchscreen = Input::Current<Touchscreen>();
  return LegacyInput::IsHeld(0) || LegacyInput::IsHeld(1) ||
         LegacyInput::MouseScroll() != Vector2{} ||
         (touchscreen && !touchscreen->Touches().empty());
}

}  // namespace

void PowerManager::WhenStarted() {
  Physics::SetRunning(!_disablePhysics);
  // The delay counts from here; lastActiveTime would otherwise still be zero.
  ResetTimer();
}

void PowerManager::WhenDestroyed() {
  if (_disablePhysics) Physics::SetRunning(true);
}

void PowerManager::ResetTimer() {
  lastActiveTime = Clock::Now();
}

void PowerManager::EachFrame() {
  if (IsSomebodyActive()) ResetTimer();
  // With a delay of 3 and the last input at 10.0, saving begins in the first frame at 13.0 or
  // later.
  if (Clock::Now() - lastActiveTime < powerSavingDelay) {
    StopPowerSaving();
  } else {
    StartPowerSaving();
  }
}

void PowerManager::StartPowerSaving() {
  if (std::exchange(isInPowerSavingMode, true)) return;
  // Must be read before the saving rate is set, or leaving the mode would bring that one back.
  frameRateBefore_ = Application::FrameRate();
  ViewSettings::SetVSyncCount(0);
  Application::SetFrameRate(powerSavingTargetFrameRate);
  ViewSettings::SetRenderInterval(powerSavingFrameInterval);
  LogInfo("StartPowerSaving");
}

void PowerManager::StopPowerSaving() {
  // Also called by WhenDisabled, so a component that wasn't saving leaves the settings alone.
  if (!std::exchange(isInPowerSavingMode, false)) return;
  ViewSettings::SetVSyncCount(_enableVSync ? 1 : 0);
  Application::SetFrameRate(targetFrameRate > 0 ? targetFrameRate : frameRateBefore_);
  ViewSettings::SetRenderInterval(0);
  LogInfo("StopPowerSaving");
}

void QualitySettingsSetter::SetQualitySettings(int qualityLevel) {
  LogInfo("[SetQualitySettings] SetQualitySettings " + ToText(qualityLevel));
  ViewSettings::SetQualityLevel(qualityLevel);
}

void ScreenFullscreenBehaviour::WhenFocusChanged(bool focused) {
  const Platform platform = Device::Profile();
  // Whatever is neither desktop nor iOS follows the Android flag.
  const bool onPhone = platform == Platform::Ios ? iOS : Android;
  if (!(platform == Platform::Desktop ? Standalone : onPhone)) return;
  LogInfo("[ScreenFullscreenBehaviour] Setting fullscreen to " + ToText(focused));
  // The size stays as it is; only the fullscreen state follows the focus.
  Screen::Set(Screen::Width(), Screen::Height(), focused);
}

void ScreenTimeoutBehaviour::WhenEnabled() {
  ViewSettings::SetSleepTimeout(screenTimeout);
}

void ScreenTimeoutBehaviour::SetScreenTimeout(int timeout) {
  LogInfo("[ScreenTimeoutBehaviour] Setting screen timeout to " + ToText(timeout));
  // Kept so that enabling the component again applies this value and not the earlier one.
  screenTimeout = timeout;
  ViewSettings::SetSleepTimeout(timeout);
}

void HasDepthTexture::EachFrame() {
  hasDepthTexture = ViewSettings::kSupportsDepthTexture;
  OnHasDepthTexture.Raise(hasDepthTexture);
  ViewSettings::SetKeyword("_HAS_DEPTH_TEXTURE", hasDepthTexture);
}

}  // namespace zevrin::ui::media
