#pragma once
#include "engine/scene/Asset.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SharedWatcher.h"
#include "engine/ui/Button.h"
#include "session/ZevConfig.h"
#include "ui/utility/Openers.h"

namespace zevrin::world::props {

/// Opens a page in the user's browser.
class Hyperlink : public ui::utility::OpenLinkBehaviour {};
BOOST_DESCRIBE_STRUCT(Hyperlink, (ui::utility::OpenLinkBehaviour), ())

/// Asks the page that embeds the program to open one of its games.
class Kestrahub : public engine::Component {
 public:
  engine::Event<> CloseGameEvent;

  void OpenGameWindow(const std::string& name);
  void CloseGame() { CloseGameEvent.Raise(); }
};
BOOST_DESCRIBE_STRUCT(Kestrahub, (), (CloseGameEvent, OpenGameWindow, CloseGame))

/// Beside a button that leads to the wardrobe: the way out of there then leads back here.
class MoveToWardrobeSetSceneName : public engine::Component {
 public:
  // None: those of its own object.
  engine::Ref<engine::Button> _btn;
  engine::Ref<session::ZevConfig> _zevConfig;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Remember();

  std::string sceneName_;
};
BOOST_DESCRIBE_STRUCT(MoveToWardrobeSetSceneName, (), (_btn, _zevConfig))

/// Goes along from scene to scene with the settings that it names.
class PersistentSOContainer : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Asset>> persistentScriptableObjects;

 protected:
  void WhenCreated() override { Owner().KeepAcrossScenes(); }
};
BOOST_DESCRIBE_STRUCT(PersistentSOContainer, (), (persistentScriptableObjects))

/// Hides every second child of its object, or shows all.
class DeselectInHierarchy : public engine::Component {
 public:
  /// The first child, the third and so on.
  void DeselectItems();
  void SetActiveAllItems();
};
BOOST_DESCRIBE_STRUCT(DeselectInHierarchy, (), (DeselectItems, SetActiveAllItems))

/// For the `conditions` of a SharedIntWatcher.
class IntGreaterThanCondition : public engine::Condition<int> {
 public:
  int compareValue = 0;

  bool Call(int value) const override { return value > compareValue; }
};
BOOST_DESCRIBE_STRUCT(IntGreaterThanCondition, (), (compareValue, Call))

/// Something for an event to do: a line in the log, with what the event says.
class AtomActionLog : public engine::Asset {
 public:
  std::string logMessage;

  void Do(const engine::Value& argument = {}) const;
};
BOOST_DESCRIBE_STRUCT(AtomActionLog, (), (logMessage))

/// These do nothing; scenes carry them.
class HideWall : public engine::Component {};
class LoadVideoSA : public engine::Component {};
class MouseClick : public engine::Component {};

}  // namespace zevrin::world::props
