#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

// Let a scene do on each platform what fits there. Scenes are shared with programs for the web,
// iOS, macOS and Windows: the events for those can be wired, but this one never raises them.

namespace zevrin::content::scripting {

/// With `--development`, lets a desktop take the way of phones. The one created last counts.
class OnStartMobilePlathformManager : public engine::Component {
 public:
  inline static engine::Ref<OnStartMobilePlathformManager> Instance;
  bool SimulateMobileTriggers = false;

 protected:
  void WhenCreated() override { Instance = this; }
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(OnStartMobilePlathformManager, (), (SimulateMobileTriggers))

class OnStartMobilePlatformTrigger : public engine::Component {
 public:
  engine::Event<> OnMobilePlatform;  // phones and headsets
  engine::Event<> OnOtherPlatforms;
  bool testInEditor = false;  // as the manager's flag, which comes first

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(OnStartMobilePlatformTrigger, (),
                      (OnMobilePlatform, OnOtherPlatforms, testInEditor))

class OnStartWebPlatformTrigger : public engine::Component {
 public:
  engine::Event<> OnWebPlatform;
  engine::Event<> OnOtherPlatforms;

 protected:
  void WhenStarted() override { OnOtherPlatforms.Raise(); }
};
BOOST_DESCRIBE_STRUCT(OnStartWebPlatformTrigger, (), (OnWebPlatform, OnOtherPlatforms))

class OnStartIOSPlatform : public engine::Component {
 public:
  engine::Event<> OnIOS;
  engine::Event<> OnOther;

 protected:
  void WhenStarted() override { OnOther.Raise(); }
};
BOOST_DESCRIBE_STRUCT(OnStartIOSPlatform, (), (OnIOS, OnOther))

class OnEnablePlatformSpecific : public engine::Component {
 public:
  engine::Event<> onEnableMobile, onDisableMobile;
  engine::Event<> onEnableWebGL, onDisableWebGL;
  engine::Event<> onEnableMobileWebGL, onDisableMobileWebGL;
  engine::Event<> onEnableOther, onDisableOther;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(OnEnablePlatformSpecific, (),
                      (onEnableMobile, onDisableMobile, onEnableWebGL, onDisableWebGL,
                       onEnableMobileWebGL, onDisableMobileWebGL, onEnableOther, onDisableOther))

class MacOsCondition : public engine::Component {
 public:
  engine::Event<bool> OnMac;
  void CheckOnMac();
};
BOOST_DESCRIBE_STRUCT(MacOsCondition, (), (OnMac, CheckOnMac))

class WindowsOsCondition : public engine::Component {
 public:
  engine::Event<bool> OnWindows;
  void CheckOnWindows();
};
BOOST_DESCRIBE_STRUCT(WindowsOsCondition, (), (OnWindows, CheckOnWindows))

}  // namespace zevrin::content::scripting
