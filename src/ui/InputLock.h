#pragma once

namespace zevrin::ui {

/// Whoever can keep the player from walking about while a panel is open. It doesn't count: the last
/// call holds.
class InputLock {
 public:
  virtual void LockInput() = 0;
  virtual void UnlockInput() = 0;

 protected:
  ~InputLock() = default;
};

}  // namespace zevrin::ui
