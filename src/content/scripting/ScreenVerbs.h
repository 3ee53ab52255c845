#pragma once
#include <string>
#include <vector>

#include "engine/ui/Camera.h"
#include "ui/BaseAnimation.h"

// Small things that the wiring of screens and cameras does.

namespace zevrin::content::scripting {

/// Opens a page in the person's browser.
class LinkOpener : public engine::Component {
 public:
  std::string url;

  void SetURL(const std::string& text) { url = text; }
  /// From a text with escapes such as %2F.
  void SetURLUnmarshal(const std::string& text);
  void OpenActionLink();
};
BOOST_DESCRIBE_STRUCT(LinkOpener, (), (url, SetURL, SetURLUnmarshal, OpenActionLink))

/// One animation for coming and one for going.
class CustomAnimationSwitch : public engine::Component {
 public:
  engine::Ref<ui::BaseAnimation> enableAnimation;
  engine::Ref<ui::BaseAnimation> disableAnimanion;

  void PlayAnimation(bool enabled) { (enabled ? enableAnimation : disableAnimanion)->Play(); }
};
BOOST_DESCRIBE_STRUCT(CustomAnimationSwitch, (), (enableAnimation, disableAnimanion, PlayAnimation))

struct EventNTrigger {
  std::string TriggerText;
  engine::Event<> TriggerEvent;
};
BOOST_DESCRIBE_STRUCT(EventNTrigger, (), (TriggerText, TriggerEvent))

/// Opens a pop-up by its name, a moment later, so that the one before it has closed.
class ExitPopUpFixer : public engine::Component {
 public:
  std::string _popUpName;
  std::vector<EventNTrigger> EventsList;

  void SetPopUpName(const std::string& name) { _popUpName = name; }
  void ProduceOpening() { StartRoutine(OpenSoon()); }

 private:
  engine::Routine OpenSoon();
};
BOOST_DESCRIBE_STRUCT(ExitPopUpFixer, (), (_popUpName, EventsList, SetPopUpName, ProduceOpening))

class ExitApplicationManager : public engine::Component {
 public:
  void ExitApplication();
};
BOOST_DESCRIBE_STRUCT(ExitApplicationManager, (), (ExitApplication))

/// Lets the camera of its object see as much as another does.
class CameraSizeCopy : public engine::Component {
 public:
  engine::Ref<engine::Camera> refCamera;

 protected:
  void WhenCreated() override;
  void EachFrame() override { camera_->orthographicSize = refCamera->orthographicSize; }

 private:
  engine::Ref<engine::Camera> camera_;
};
BOOST_DESCRIBE_STRUCT(CameraSizeCopy, (), (refCamera))

/// Lets the camera of the map glide to its object.
class FocusCameraOnMe : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> zevCamera;  // has the ZevMapCamera
  float moveTime = 1;                          // seconds

  void Focus();
};
BOOST_DESCRIBE_STRUCT(FocusCameraOnMe, (), (zevCamera, moveTime, Focus))

}  // namespace zevrin::content::scripting
