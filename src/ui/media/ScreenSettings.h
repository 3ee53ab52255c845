#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

// What a scene may say about frame rate, screen and picture. It holds for the whole program.

namespace zevrin::ui::media {

/// Draws less while nobody touches the screen or uses the mouse's buttons or wheel.
class PowerManager : public engine::Component {
 public:
  float powerSavingDelay = 3;        // seconds
  int powerSavingFrameInterval = 3;  // only every so many frames are drawn
  int powerSavingTargetFrameRate = 60;
  int targetFrameRate = 0;       // after saving; 0: as before it
  bool _disablePhysics = false;  // as long as it is there
  bool _enableVSync = false;     // after saving

  void EnablePowerSaving() { SetEnabled(true); }
  void DisablePowerSaving() { SetEnabled(false); }
  /// Counts as somebody's touch.
  void ResetTimer();
  void SetDelay(float delay) { powerSavingDelay = delay; }
  void SetPowerSavingInterval(int v) { powerSavingFrameInterval = v; }

 protected:
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDisabled() override { StopPowerSaving(); }
  void WhenDestroyed() override;

 private:
  void StartPowerSaving();
  void StopPowerSaving();

  double lastActiveTime = 0;
  bool isInPowerSavingMode = false;
  double frameRateBefore_ = 0;
};
BOOST_DESCRIBE_STRUCT(PowerManager, (),
                      (powerSavingDelay, powerSavingFrameInterval, powerSavingTargetFrameRate,
                       targetFrameRate, _disablePhysics, _enableVSync, EnablePowerSaving,
                       DisablePowerSaving, ResetTimer, SetDelay, SetPowerSavingInterval))

class QualitySettingsSetter : public engine::Component {
 public:
  /// See engine::ViewSettings::Quality.
  void SetQualitySettings(int qualityLevel);
};
BOOST_DESCRIBE_STRUCT(QualitySettingsSetter, (), (SetQualitySettings))

/// Fills the screen while the program has the focus, on the chosen platforms.
class ScreenFullscreenBehaviour : public engine::Component {
 public:
  bool Android = true;  // headsets, too
  bool iOS = true;
  bool Standalone = false;

 protected:
  void WhenFocusChanged(bool focused) override;
};
BOOST_DESCRIBE_STRUCT(ScreenFullscreenBehaviour, (), (Android, iOS, Standalone))

/// Says when the screen may go to sleep.
class ScreenTimeoutBehaviour : public engine::Component {
 public:
  int screenTimeout = -1;  // seconds; -1: never

  void SetScreenTimeout(int timeout);

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(ScreenTimeoutBehaviour, (), (screenTimeout, SetScreenTimeout))

/// Tells its listeners, and all materials by "_HAS_DEPTH_TEXTURE", in each frame whether there is a
/// texture of depths.
class HasDepthTexture : public engine::Component {
 public:
  bool hasDepthTexture = false;
  engine::Event<bool> OnHasDepthTexture;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(HasDepthTexture, (), (hasDepthTexture, OnHasDepthTexture))

}  // namespace zevrin::ui::media
