#pragma once
#include <string>
#include <vector>

#include "engine/input/KeyCode.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

// Components that turn a moment, or a call, into events for a scene to wire.

namespace zevrin::ui::utility {

/// Tells the moments in the life of its object.
class OnEnableEvent : public engine::Component {
 public:
  engine::Event<> onAwake;
  engine::Event<> onEnable;
  engine::Event<> onStart;
  engine::Event<> onDisable;  // not when only this component is switched off

  void EnableGameObject() { Owner().SetActive(true); }
  void DisableGameObject() { Owner().SetActive(false); }

 protected:
  void WhenCreated() override { onAwake.Raise(); }
  void WhenEnabled() override { onEnable.Raise(); }
  void WhenStarted() override { onStart.Raise(); }
  void WhenDisabled() override {
    if (IsEnabled()) onDisable.Raise();
  }
};
BOOST_DESCRIBE_STRUCT(OnEnableEvent, (),
                      (onAwake, onEnable, onStart, onDisable, EnableGameObject, DisableGameObject))

class OnDestroyEvent : public engine::Component {
 public:
  engine::Event<> onDestroyed;

 protected:
  void WhenDestroyed() override { onDestroyed.Raise(); }
};
BOOST_DESCRIBE_STRUCT(OnDestroyEvent, (), (onDestroyed))

/// Tells whether the user is turned to the program, when that changes.
class OnApplicationFocusBehaviour : public engine::Component {
 public:
  engine::Event<bool> applicationFocusEvent;

 protected:
  void WhenFocusChanged(bool focused) override { applicationFocusEvent.Raise(focused); }
};
BOOST_DESCRIBE_STRUCT(OnApplicationFocusBehaviour, (), (applicationFocusEvent))

/// Tells when the person has chosen another language: what a server has said is still in the one
/// before.
class OnLanguageEvent : public engine::Component {
 public:
  engine::Event<> onChange;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  int listener_ = 0;
};
BOOST_DESCRIBE_STRUCT(OnLanguageEvent, (), (onChange))

/// Tells the name of each scene that opens while it is enabled.
class OnSceneLoadedBehaviour : public engine::Component {
 public:
  engine::Event<std::string> onSceneLoaded;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Tell(engine::Scene scene, engine::LoadMode mode);
};
BOOST_DESCRIBE_STRUCT(OnSceneLoadedBehaviour, (), (onSceneLoaded))

/// Tells when a camera comes to see a renderer of its object, and when none sees any of them.
class VisibilityTrigger : public engine::Component {
 public:
  engine::Event<> onBecameVisible;
  engine::Event<> onBecameInvisible;

 protected:
  void WhenStarted() override;

 private:
  void Look();
  bool isVisible_ = false;
};
BOOST_DESCRIBE_STRUCT(VisibilityTrigger, (), (onBecameVisible, onBecameInvisible))

/// One call for many listeners.
class EngineEventBehaviour : public engine::Component {
 public:
  engine::Event<> simpleEvent;

  void Invoke() { simpleEvent.Raise(); }
};
BOOST_DESCRIBE_STRUCT(EngineEventBehaviour, (), (simpleEvent, Invoke))

/// Turns a flag into one of two events.
class OnBooleanEventBehaviour : public engine::Component {
 public:
  engine::Event<> OnBooleanTrue;
  engine::Event<> OnBooleanFalse;

  void Invoke(bool flag) { (flag ? OnBooleanTrue : OnBooleanFalse).Raise(); }
  void SetValue(bool flag) { Invoke(flag); }  // what MoveNPC tells its door
};
BOOST_DESCRIBE_STRUCT(OnBooleanEventBehaviour, (),
                      (OnBooleanTrue, OnBooleanFalse, Invoke, SetValue))

/// Clicks the button of its object, also one that the user can't.
class ButtonExt : public engine::Component {
 public:
  void Invoke();
};
BOOST_DESCRIBE_STRUCT(ButtonExt, (), (Invoke))

/// Has the toggle of its object tell its state when this is enabled, so that its listeners match
/// it.
class ToggleOnEnable : public engine::Component {
 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(ToggleOnEnable, (), ())

/// A switch that tells its state when it is enabled. On a desktop, a key flips it.
class ToggleBehaviour : public engine::Component {
 public:
  engine::KeyCode keyCode = engine::KeyCode::None;
  bool state = false;
  engine::Event<bool> onToggle;

 protected:
  void WhenEnabled() override { onToggle.Raise(state); }
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(ToggleBehaviour, (), (keyCode, state, onToggle))

/// Takes its whole object along when it is switched off or hidden from above.
class DeactivateOnDisable : public engine::Component {
 protected:
  void WhenDisabled() override { Owner().SetActive(false); }
};
BOOST_DESCRIBE_STRUCT(DeactivateOnDisable, (), ())

/// Keeps its object when other scenes replace its own.
class DontDestroyOnLoadBehaviour : public engine::Component {
 protected:
  void WhenCreated() override { Owner().KeepAcrossScenes(); }
};
BOOST_DESCRIBE_STRUCT(DontDestroyOnLoadBehaviour, (), ())

/// Tells the text for the user's language when it is enabled.
class StringCustomLocalization : public engine::Component {
 public:
  struct StringPair {
    std::string key;  // how the locale's identifier begins: "German" for "German(de)"
    std::string value;
  };
  std::vector<StringPair> stringPairs;  // the first that fits counts
  engine::Event<std::string> onStringLocalized;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(StringCustomLocalization::StringPair, (), (key, value))
BOOST_DESCRIBE_STRUCT(StringCustomLocalization, (), (stringPairs, onStringLocalized))

}  // namespace zevrin::ui::utility
