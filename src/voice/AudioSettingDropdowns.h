#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Dropdown.h"

namespace zevrin::voice {

/// Chooses how good voices are on their way.
class AgoraAudioProfileDropdown : public engine::Component {
 public:
  engine::Ref<engine::Dropdown> audioProfileDropdown;  // none: that of its object

  /// For the running engine: an AUDIO_PROFILE_TYPE.
  void SetAudioProfile(int value);

 protected:
  void WhenStarted() override;

 private:
  void Choose(int option);
};
BOOST_DESCRIBE_STRUCT(AgoraAudioProfileDropdown, (), (audioProfileDropdown, SetAudioProfile))

/// Chooses what voices are used for.
class AgoraAudioScenarioDropdown : public engine::Component {
 public:
  engine::Ref<engine::Dropdown> audioScenarioDropdown;  // none: that of its object

  /// For the running engine: an AUDIO_SCENARIO_TYPE.
  void SetAudioScenario(int value);

 protected:
  void WhenStarted() override;

 private:
  void Choose(int option);
};
BOOST_DESCRIBE_STRUCT(AgoraAudioScenarioDropdown, (), (audioScenarioDropdown, SetAudioScenario))

}  // namespace zevrin::voice
