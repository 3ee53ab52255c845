/*
 * Keeps a simulator at its configured frame rate with a component that outlives scene changes.
 * Init() makes it in simulators only; on creation it sets the rate, and while enabled its routine
 * checks at the end of each frame and sets the rate back if something changed it.
 */
#include "quellin/periphery/server/SimulatorFramerateLimiter.h"

#include <optional>

#include "engine/platform/Application.h"
#include "engine/scene/SceneObject.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::periphery::server {
namespace {

using engine::Application;

// None when there are no settings or the lock is off. It is asked again for each check, so a
// change of the settings takes effect while the program runs.
std::optional<int> LockedFrameRate() {
  const auto* settings = RuntimeSettings::TryGet();
  if (!settings || !settings->simulatorLockTargetFramerate) return std::nullopt;
  return settings->simulatorTargetFramerate;
}

}  // namespace

void SimulatorFramerateLimiter::Init() {
  if (!SimulatorUtility::IsSimulator()) return;
  auto& object = engine::SceneObject::Make("SimulatorFramerateLimiter");
  object.KeepAcrossScenes();
  object.Add<SimulatorFramerateLimiter>();
}

void SimulatorFramerateLimiter::WhenCreated() {
  const auto rate = LockedFrameRate();
  if (!rate) return;
  Log::GetLogger<SimulatorFramerateLimiter>(this).Info(
      TextOf("Forcing simulator target frame rate to ", *rate,
             ". This behaviour can be configured via RuntimeSettings."));
  Application::SetFrameRate(*rate);
}

void SimulatorFramerateLimiter::ForceTargetFrameRate() {
  const auto rate = LockedFrameRate();
  if (!rate || Application::FrameRate() == *rate) return;
  // The flag is set by the same step that reads it, so later corrections are silent. The warning
  // has to come before SetFrameRate(), as it quotes the rate that was found.
  if (!std::exchange(hasWarned_, true)) {
    Log::GetLogger<SimulatorFramerateLimiter>(this).Warning(
        log::Warning::SimulatorFrameRateChanged,
        TextOf("Detected target frame rate ", Application::FrameRate(), ".\nForcing framerate to ",
               *rate, ".\nThis behavior can be configured via RuntimeSettings."));
  }
  Application::SetFrameRate(*rate);
}

engine::Routine SimulatorFramerateLimiter::ForceEachFrame() {
  while (true) {
    // Waits before checking, so that a rate set during the frame is corrected at its end. The loop
    // has no exit of its own; WhenDisabled() stops it.
    co_await engine::EndOfFrame();
    ForceTargetFrameRate();
  }
}

}  // namespace quellin::periphery::server
