#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Types.h"
#include "ui/InputLock.h"

namespace zevrin::player {

/// Where panels say that they take the player's input, and give it back. Scenes wire the events to
/// whatever must stop meanwhile. It doesn't count: each call raises its event.
class InputLocker : public engine::Component, public ui::InputLock {
 public:
  engine::Event<> onInputLocked;
  engine::Event<> onInputUnlocked;

  void LockInput() override;
  void UnlockInput() override;
};
BOOST_DESCRIBE_STRUCT(InputLocker, (), (onInputLocked, onInputUnlocked, LockInput, UnlockInput))

}  // namespace zevrin::player
