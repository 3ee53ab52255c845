/*
 * Keeps two debugging switches as preferences and reports on the running program through the log
 * and a small window. DebugOnlyEvent reads its switch only when enabled. DeveloperSettingsEvent
 * also passes changes on: SetDebugMode stores the mode and raises a static event, which each
 * enabled instance turns into its own events through Tell. Components that subscribe to something
 * when enabled unsubscribe when disabled.
 */
#include "ui/utility/DeveloperTools.h"

#include "engine/core/Console.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Gui.h"

namespace zevrin::ui::utility {

using engine::Gui, engine::LogInfo, engine::Preferences, engine::ToText;

namespace {

constexpr const char* kDebugKey = "DebugMode";

// Any number above zero counts as chosen, although SetDebug writes only 1 or 0.
bool IsDebugChosen() {
  return Preferences::Int(kDebugKey) > 0;
}

}  // namespace

void DebugOnlyEvent::ToggleDebug() {
  SetDebug(!IsDebugChosen());
}

void DebugOnlyEvent::SetDebug(bool debug) {
  Preferences::Set(kDebugKey, debug ? 1 : 0);
}

void DebugOnlyEvent::WhenEnabled() {
  (IsDebugChosen() || engine::Application::IsDevelopmentBuild() ? onDebug : onRelease).Raise();
}

DEBUG_MODE DeveloperSettingsEvent::DebugMode() {
  return static_cast<DEBUG_MODE>(Preferences::Int(DEV_SETTINGS_KEY));
}

void DeveloperSettingsEvent::SetDebugMode(DEBUG_MODE mode) {
  // Setting the current mode again neither writes nor raises anything.
  if (mode == DebugMode()) return;
  LogInfo("[DeveloperSettingsEvent] Setting DeveloperSettings to " + ToText(mode));
  // Stored before the event is raised, so a listener that asks DebugMode() gets the new mode.
  Preferences::Set(DEV_SETTINGS_KEY, static_cast<int>(mode));
  OnDebugModeChanged.Raise(mode);
}

void DeveloperSettingsEvent::WhenEnabled() {
  // Subscribing comes first, so that the raise below reaches this instance too. Because the event
  // is static, instances that are already enabled hear the unchanged mode again, and their
  // listeners must bear repeats.
  OnDebugModeChanged.Add(this, &DeveloperSettingsEvent::Tell);
  OnDebugModeChanged.Raise(DebugMode());
}
void DeveloperSettingsEvent::WhenDisabled() {
  OnDebugModeChanged.Remove(this, &DeveloperSettingsEvent::Tell);
}

void DeveloperSettingsEvent::Tell(DEBUG_MODE mode) {
  (mode == DEBUG_MODE::Enabled ? onDeveloperSettingsEnabled : onDeveloperSettingsDisabled).Raise();
}

void HiddenMenuEvent::OnTap() {
  // With a count of 5, four taps only add up and the fifth toggles. The count restarts before the
  // events are raised, so hiding takes five more taps.
  if (++taps_ < countToActivate) return;
  taps_ = 0;
  isShown = !isShown;
  LogInfo("Hidden Menu Toggled " + ToText(isShown), this);
  onToggle.Raise(isShown);
  if (isShown) onActivated.Raise();
}

void SceneBuildDate::WhenEnabled() {
  Gui::OnDraw().Add(this, &SceneBuildDate::Draw);
  CallLater(&SceneBuildDate::Hide, 5);
}
void SceneBuildDate::WhenDisabled() {
  Gui::OnDraw().Remove(this, &SceneBuildDate::Draw);
  // Drops the pending Hide. Otherwise, disabling and enabling again within five seconds would let
  // the old call cut the new showing short.
  CancelCalls();
}

void SceneBuildDate::Draw() {
  constexpr float kWidth = 150;
  // Centres the window: a screen 1000 wide gives (1000 - 150) / 2 = 425.
  const float left = (static_cast<float>(engine::Screen::Width()) - kWidth) / 2;
  Gui::Window(0, {left, 10, kWidth, 20}, "Build Date",
              [this] { Gui::Text("BuildDate: " + date.value_or("Unknown")); });
}

void MemoryCounter::EachFrame() {
  LogInfo("Used memory, in millions: " + ToText(engine::Device::UsedMemory() / 1'000'000) +
          " Bytes");
}

void AtomIntListenerDebug::DebugLog(int value) {
  LogInfo("[AtomDebug] " + Owner().name + " = " + ToText(value), this);
}

void AtomIntListenerDebug::WhenEnabled() {
  testVariable->OnChanged.Add(this, &AtomIntListenerDebug::LogVariable);
  // Logs the starting value, which no change would announce.
  LogVariable();
}
void AtomIntListenerDebug::WhenDisabled() {
  if (testVariable) testVariable->OnChanged.Remove(this, &AtomIntListenerDebug::LogVariable);
}

void AtomIntListenerDebug::LogVariable() {
  LogInfo("[AtomDebug] atom " + testVariable->name + " = " + ToText(testVariable->Get()));
}

void AtomVoidListenerDebug::WhenEnabled() {
  LogInfo("AtomVoidListenerDebug: go name:" + Owner().name +
              " OnEnable atom id:" + ToText(listener->event->Id().slot),
          this);
}

}  // namespace zevrin::ui::utility
