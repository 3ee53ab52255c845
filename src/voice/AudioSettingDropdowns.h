#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Dropdown.h"

namespace zevrin::voice {

/// Chooses how good voices are on their way.
class AgoraAudioProfileDropdown : public engine::Component {
 public:
  engine::Ref<engine::Dropdown> audioProfileDropdown;

 protected:
  void WhenStarted() override;

 private:
  void Choose(int option);
};
BOOST_DESCRIBE_STRUCT(AgoraAudioProfileDropdown, (), (audioProfileDropdown))

/// Chooses what voices are used for.
class AgoraAudioScenarioDropdown : public engine::Component {
 public:
  engine::Ref<engine::Dropdown> audioScenarioDropdown;

 protected:
  void WhenStarted() override;

 private:
  void Choose(int option);
};
BOOST_DESCRIBE_STRUCT(AgoraAudioScenarioDropdown, (), (audioScenarioDropdown))

}  // namespace zevrin::voice
