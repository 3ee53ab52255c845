#pragma once
#include <vector>

#include "engine/input/KeyCode.h"
#include "engine/scene/Component.h"
#include "engine/scene/Types.h"

namespace zevrin::player::input {

/// Tells a scene that a key or mouse button has gone down. It knows the enter keys, and those whose
/// code is named as the `Key` is: not the digits, for instance.
class GetKeyDownEventTrigger : public engine::Component {
 public:
  engine::Event<> onKeyDown;
  engine::KeyCode keyCode = engine::KeyCode::None;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(GetKeyDownEventTrigger, (), (onKeyDown, keyCode))

struct GetKeyDownEventTriggerToggle {
  engine::Ref<GetKeyDownEventTrigger> keyDownEventTrigger;
  bool isException = false;
};
BOOST_DESCRIBE_STRUCT(GetKeyDownEventTriggerToggle, (), (keyDownEventTrigger, isException))

/// Switches a list of triggers off and on together.
class KeyDownController : public engine::Component {
 public:
  std::vector<GetKeyDownEventTriggerToggle> keyDownEventTriggerTooggles;

  /// Exceptions, too.
  void LockAllKeyDownInput();
  void ResetInputLock();
  void SetInputLock(bool locked) { locked ? LockAllKeyDownInput() : ResetInputLock(); }

  /// In the next frame, when the lock has come that its key has caused, the trigger is switched on
  /// and marked as an exception. One that has the mark only loses it.
  void OnInputLockInputs(engine::Ref<GetKeyDownEventTrigger> trigger);

 private:
  void EnableAll(bool enabled);
  engine::Routine AddException(engine::Ref<GetKeyDownEventTrigger> trigger);
};
BOOST_DESCRIBE_STRUCT(KeyDownController, (),
                      (keyDownEventTriggerTooggles, LockAllKeyDownInput, ResetInputLock,
                       SetInputLock, OnInputLockInputs))

}  // namespace zevrin::player::input
