#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Dropdown.h"
#include "voice/AgoraMainBehaviour.h"

// Dropdowns by which the player chooses what he is heard and seen with, and how.
namespace zevrin::voice {

/// Chooses the microphone. They are looked up each time it is shown.
class AgoraAudioDeviceSelector : public engine::Component {
 public:
  engine::Ref<engine::Dropdown> dropdown;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;

 private:
  void Choose(int option);
};
BOOST_DESCRIBE_STRUCT(AgoraAudioDeviceSelector, (), (dropdown))

/// Chooses the camera, likewise.
class AgoraVideoDeviceSelector : public engine::Component {
 public:
  engine::Ref<engine::Dropdown> dropdown;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;

 private:
  void Choose(int option);
};
BOOST_DESCRIBE_STRUCT(AgoraVideoDeviceSelector, (), (dropdown))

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
