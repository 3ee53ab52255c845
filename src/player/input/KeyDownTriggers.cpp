/*
 * Polls the current keyboard or mouse once a frame for a chosen key code and raises an event in
 * the frame in which it goes down. A controller switches its list of such triggers off and on
 * directly, without regard to their exception marks. Exceptions are made in a routine that runs a
 * frame later, after the lock.
 */
#include "player/input/KeyDownTriggers.h"

#include <map>

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/scene/PersonsAct.h"

namespace zevrin::player::input {

using namespace engine;

namespace {

std::map<KeyCode, Key> MatchKeysByName() {
  // These two are seeded because their names differ between the enums. `emplace` leaves an entry
  // that is already there as it is, so the name matching below can't replace them.
  std::map<KeyCode, Key> keys{{KeyCode::Return, Key::Enter},
                              {KeyCode::KeypadEnter, Key::NumpadEnter}};
  for (const EnumName& code : EnumNames<KeyCode>()) {
    for (const EnumName& key : EnumNames<Key>()) {
      if (!SameName(code.name, key.name)) continue;
      keys.emplace(static_cast<KeyCode>(code.value), static_cast<Key>(key.value));
    }
  }
  return keys;
}

bool GetKeyDown(KeyCode code) {
  // Relies on the mouse codes following each other: Mouse1 minus Mouse0 gives button 1, the right
  // one.
  if (code >= KeyCode::Mouse0 && code <= KeyCode::Mouse4) {
    const int button = static_cast<int>(code) - static_cast<int>(KeyCode::Mouse0);
    const auto* mouse = Input::Current<Mouse>();
    return mouse && mouse->Button(static_cast<MouseButton>(button)).WasPressed();
  }
  // Built at the first call for a code outside the mouse range, and kept, since matching compares
  // every pair of names.
  static const auto kKeys = MatchKeysByName();
  const auto found = kKeys.find(code);
  const auto* keyboard = Input::Current<Keyboard>();
  return keyboard && found != kKeys.end() && keyboard->WasPressed(found->second);
}

}  // namespace

void GetKeyDownEventTrigger::EachFrame() {
  if (!GetKeyDown(keyCode)) return;
  // Must live until the handlers have returned, so that what they do counts as the person's
  // choice.
  const PersonsAct act(PersonsAct::Kind::Key);
  onKeyDown.Raise();
}

void KeyDownController::LockAllKeyDownInput() {
  EnableAll(false);
  LogInfo("[KeyDownController] LockAllKeyDownInput", this);
}

void KeyDownController::ResetInputLock() {
  EnableAll(true);
  LogInfo("[KeyDownController] ResetInputLock", this);
}

void KeyDownController::EnableAll(bool enabled) {
  for (const auto& entry : keyDownEventTriggerTooggles) {
    if (entry.keyDownEventTrigger) entry.keyDownEventTrigger->SetEnabled(enabled);
  }
}

void KeyDownController::OnInputLockInputs(Ref<GetKeyDownEventTrigger> trigger) {
  StartRoutine(AddException(trigger));
}

Routine KeyDownController::AddException(Ref<GetKeyDownEventTrigger> trigger) {
  // Without this wait, a lock set by the same key press could come after the exception and switch
  // the trigger off again.
  co_await NextFrame();
  for (auto& entry : keyDownEventTriggerTooggles) {
    if (!trigger || entry.keyDownEventTrigger != trigger) continue;
    entry.isException = !entry.isException;
    // Losing the mark switches nothing: the trigger stays as the lock left it.
    if (entry.isException) trigger->SetEnabled(true);
    const std::string change = entry.isException ? "Added" : "Removed";
    LogInfo("[KeyDownController] " + change + " exception: " + trigger->Describe(), this);
  }
}

}  // namespace zevrin::player::input
