#pragma once
#include <optional>
#include <string>

#include "engine/scene/SharedEventListener.h"
#include "engine/text/Enumeration.h"

// Switches for what only developers are to see, and things that tell them what goes on.

namespace zevrin::ui::utility {

/// Tells, when it is enabled, whether the program is being debugged: in a development build, or by
/// a preference. A change of that counts from the next enabling on.
class DebugOnlyEvent : public engine::Component {
 public:
  engine::Event<> onDebug;
  engine::Event<> onRelease;

  void EnableDebug() { SetDebug(true); }
  void DisableDebug() { SetDebug(false); }
  void ToggleDebug();
  void SetDebug(bool debug);

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(DebugOnlyEvent, (),
                      (onDebug, onRelease, EnableDebug, DisableDebug, ToggleDebug, SetDebug))

enum class DEBUG_MODE { Disabled, Enabled };
BOOST_DESCRIBE_ENUM(DEBUG_MODE, Disabled, Enabled)

/// Tells whether the developer's settings are on, which is kept as a preference. All enabled ones
/// tell it whenever it changes, and whenever one of them is enabled.
class DeveloperSettingsEvent : public engine::Component {
 public:
  static constexpr const char* DEV_SETTINGS_KEY = "DeveloperSettingsEnabled";
  inline static engine::Event<DEBUG_MODE> OnDebugModeChanged;

  engine::Event<> onDeveloperSettingsEnabled;
  engine::Event<> onDeveloperSettingsDisabled;

  static DEBUG_MODE DebugMode();
  static void SetDebugMode(DEBUG_MODE mode);

  void EnableDeveloperSettings() { SetDebugMode(DEBUG_MODE::Enabled); }
  void DisableDeveloperSettings() { SetDebugMode(DEBUG_MODE::Disabled); }
  void SetDeveloperSettings(bool on) {
    SetDebugMode(on ? DEBUG_MODE::Enabled : DEBUG_MODE::Disabled);
  }
  void ToggleDeveloperSettings() { SetDeveloperSettings(DebugMode() != DEBUG_MODE::Enabled); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Tell(DEBUG_MODE mode);
};
BOOST_DESCRIBE_STRUCT(DeveloperSettingsEvent, (),
                      (onDeveloperSettingsEnabled, onDeveloperSettingsDisabled,
                       EnableDeveloperSettings, DisableDeveloperSettings, SetDeveloperSettings,
                       ToggleDeveloperSettings))

/// Shows or hides a menu after so many taps, however far apart they are.
class HiddenMenuEvent : public engine::Component {
 public:
  int countToActivate = 5;
  bool isShown = false;
  engine::Event<bool> onToggle;
  engine::Event<> onActivated;

  void OnTap();

 protected:
  void WhenCreated() override { onToggle.Raise(isShown); }

 private:
  int taps_ = 0;
};
BOOST_DESCRIBE_STRUCT(HiddenMenuEvent, (), (countToActivate, isShown, onToggle, onActivated, OnTap))

/// Shows for five seconds when its scene was built.
class SceneBuildDate : public engine::Component {
 public:
  std::optional<std::string> date = "Unknown";

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Draw();
  void Hide() { SetEnabled(false); }
};
BOOST_DESCRIBE_STRUCT(SceneBuildDate, (), (date))

/// Logs in each frame how much memory the program uses.
class MemoryCounter : public engine::Component {
 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(MemoryCounter, (), ())

/// Logs the value of a shared number, and each change of it.
class AtomIntListenerDebug : public engine::Component {
 public:
  engine::Ref<engine::SharedInt> testVariable;

  void DebugLog(int value);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void LogVariable();
};
BOOST_DESCRIBE_STRUCT(AtomIntListenerDebug, (), (testVariable, DebugLog))

/// Logs which event a listener hears: two that are meant to be the same may not be.
class AtomVoidListenerDebug : public engine::Component {
 public:
  engine::Ref<engine::SharedEventListener> listener;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(AtomVoidListenerDebug, (), (listener))

}  // namespace zevrin::ui::utility
