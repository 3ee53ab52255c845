/*
 * Logs a call to take or give back the input, then raises the matching event.
 */
#include "player/InputLocker.h"

#include "engine/core/Console.h"

namespace zevrin::player {

void InputLocker::LockInput() {
  engine::LogInfo("Lock input", this);
  onInputLocked.Raise();
}

void InputLocker::UnlockInput() {
  engine::LogInfo("Unlock input", this);
  onInputUnlocked.Raise();
}

}  // namespace zevrin::player
