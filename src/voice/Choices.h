#pragma once
#include "engine/platform/Preferences.h"
#include "engine/text/Enumeration.h"

/// What the player has chosen for his voice and picture. Each space has a voice engine of its own,
/// and the choice counts in all of them.
namespace zevrin::voice::choices {

// Where it is kept: the ids of devices, and the names of settings.
inline constexpr auto kMicrophone = "Microphone", kCamera = "Camera";
inline constexpr auto kProfile = "VoiceProfile", kScenario = "VoiceScenario";

template <class Setting>
Setting Or(const char* key, Setting otherwise) {
  return engine::ParseEnum<Setting>(engine::Preferences::Text(key)).value_or(otherwise);
}

}  // namespace zevrin::voice::choices
