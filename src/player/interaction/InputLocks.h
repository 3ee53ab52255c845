#pragma once
#include <vector>

#include "engine/input/Cursor.h"
#include "engine/ui/PointerEvent.h"
#include "player/input/KeyDownTriggers.h"

namespace zevrin::player::interaction {

/// Input counts as locked while one of the objects that have asked for it is active. Who has asked
/// is the same for all managers and scenes; each manager tells its own scene of the changes.
class LockInputManager : public engine::Component {
 public:
  using Requester = engine::Ref<engine::SceneObject>;

  engine::Event<bool> onInputLockValueChanged;
  engine::Event<> onInputLocked;
  engine::Event<> onInputUnlocked;

  /// An object counts once.
  static void Register(Requester requester);
  static void Unregister(Requester requester);
  static void ToggleRegistration(Requester requester);
  static void ClearList();

  /// Of the active ones, the last to have asked; none if none is active.
  static engine::SceneObject* LatestRequester();
  /// Whether keys are meant for the world: nothing locks them, he isn't writing, and the program
  /// has the focus.
  static bool AreKeysFree();
  /// As of this manager's last frame.
  bool IsInputLocked() const { return isInputLocked_; }

  // The same for scenes, which can only call what an object has.
  void RegisterByName(Requester requester) { Register(requester); }
  void UnregisterByName(Requester requester) { Unregister(requester); }
  void ToggleRegistrationByName(Requester requester) { ToggleRegistration(requester); }
  void ClearListByName() { ClearList(); }

 protected:
  void EachFrame() override;

 private:
  bool isInputLocked_ = false;
};
BOOST_DESCRIBE_STRUCT(LockInputManager, (),
                      (onInputLockValueChanged, onInputLocked, onInputUnlocked))

/// Takes the mouse pointer when it is clicked. While it is enabled, the cursor is locked or free as
/// this wants it.
class LockMousePanel : public engine::Component, public engine::ClickHandler {
 public:
  // Raised by the call, and once more by the frame that changes the cursor.
  engine::Event<> onLocked;
  engine::Event<> onUnlocked;
  bool lockOnClick = true;
  engine::CursorLock lockState = engine::CursorLock::None;

  inline static bool isCursorLocked = false;  // by any panel

  /// Only while it is active and enabled.
  void Lock();
  void Unlock();

  void HideCursor(bool hidden);
  void SetCursorVisible(bool visible);
  void SetCursorVisibileAndUnlocked(bool unlocked);

  void OnPointerClick(const engine::PointerEvent&) override;

 protected:
  void EachFrame() override;
  void WhenDisabled() override { FreeCursor(); }
  void WhenDestroyed() override { FreeCursor(); }

 private:
  void FreeCursor();
  void Log(const std::string& what) const;
};
BOOST_DESCRIBE_STRUCT(LockMousePanel, (),
                      (onLocked, onUnlocked, lockOnClick, lockState, Lock, Unlock, HideCursor,
                       SetCursorVisible, SetCursorVisibileAndUnlocked))

/// Answers the escape key: closes what has locked the input last, or else offers to leave.
class EscapeButtonHandler : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> exitPopUp;
  engine::Ref<input::KeyDownController> keyDownKontroller;
  engine::Ref<input::GetKeyDownEventTrigger> controller;  // that calls it; none: its object's

  void EscapeKeyListener();
};
BOOST_DESCRIBE_STRUCT(EscapeButtonHandler, (),
                      (exitPopUp, keyDownKontroller, controller, EscapeKeyListener))

}  // namespace zevrin::player::interaction
