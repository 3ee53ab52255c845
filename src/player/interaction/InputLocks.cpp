/*
 * Keeps one list, shared by all managers, of the objects that ask for input to be locked, and
 * derives the lock from which of them are active. Managers compare that state with their last one
 * each frame and raise events on a change. The mouse panel works in a similar way, bringing the
 * cursor's lock in line with its own `lockState`, and the escape handler closes the latest active
 * requester or opens a pop-up.
 */
#include "player/interaction/InputLocks.h"

#include "engine/core/Console.h"
#include "engine/platform/Application.h"
#include "engine/scene/Foreign.h"
#include "engine/text/Numbers.h"
#include "engine/ui/InputField.h"

namespace zevrin::player::interaction {

using namespace engine;

namespace {

/// In the order of asking, without those that have gone.
std::vector<Ref<SceneObject>>& Requesters() {
  // Never deleted, so the list stays usable for components that are destroyed while the program
  // ends.
  static auto* requesters = new std::vector<Ref<SceneObject>>;
  // References to destroyed objects equal an empty one and are swept out at each access, which is
  // why the loops over the list don't check for null.
  std::erase(*requesters, Ref<SceneObject>());
  return *requesters;
}

/// What the program's screens hold is not for a space to let go.
bool MayRelease(const Ref<SceneObject>& requester) {
  return !Foreign::Acts() || (requester && Foreign::Is(*requester));
}

}  // namespace

void LockInputManager::Register(Requester requester) {
  // An object that asks again keeps its old place and doesn't become the latest.
  if (std::ranges::count(Requesters(), requester) == 0) Requesters().push_back(requester);
}

void LockInputManager::Unregister(Requester requester) {
  if (MayRelease(requester)) std::erase(Requesters(), requester);
}

void LockInputManager::ToggleRegistration(Requester requester) {
  // The removal goes through Unregister, so a space can't use the toggle to let go of what it may
  // not release.
  if (std::ranges::count(Requesters(), requester) == 0) return Register(requester);
  Unregister(requester);
}

void LockInputManager::ClearList() {
  std::erase_if(Requesters(), MayRelease);
}

SceneObject* LockInputManager::LatestRequester() {
  SceneObject* latest = nullptr;
  for (const auto& requester : Requesters()) {
    if (requester->IsActiveInHierarchy()) latest = requester.Get();
  }
  return latest;
}

bool LockInputManager::AreKeysFree() {
  return Application::HasFocus() && !InputField::Focused() && !LatestRequester();
}

void LockInputManager::EachFrame() {
  const bool isLocked = LatestRequester() != nullptr;
  // Stores the new state before anything is raised, so handlers that ask `IsInputLocked` get the
  // new value. As it starts out as false, a first frame without a lock tells nothing.
  if (std::exchange(isInputLocked_, isLocked) == isLocked) return;
  onInputLockValueChanged.Raise(isLocked);
  const std::string change = isLocked ? "locked" : "un-locked";
  LogInfo("[LockInputManager] " + change + " input at " + Owner().name, this);
  (isLocked ? onInputLocked : onInputUnlocked).Raise();
}

void LockMousePanel::Lock() {
  if (!IsActiveAndEnabled()) return;
  lockState = CursorLock::Locked;
  isCursorLocked = true;
  onLocked.Raise();
}

void LockMousePanel::Unlock() {
  if (!IsActiveAndEnabled()) return;
  lockState = CursorLock::None;
  isCursorLocked = false;
  onUnlocked.Raise();
}

void LockMousePanel::HideCursor(bool hidden) {
  Log("HideCursor " + ToText(hidden));
  Cursor::SetVisible(!hidden);
}

void LockMousePanel::SetCursorVisible(bool visible) {
  Log("SetCursorVisible " + ToText(visible));
  Cursor::SetVisible(visible);
}

void LockMousePanel::SetCursorVisibileAndUnlocked(bool unlocked) {
  Log("SetCursorLockAndVisibility " + ToText(unlocked));
  Cursor::SetVisible(true);
  unlocked ? Unlock() : Lock();
}

void LockMousePanel::OnPointerClick(const PointerEvent&) {
  if (!lockOnClick || lockState == CursorLock::Locked) return;
  Log("OnPointerClick");
  // Sets the wish alone; the next EachFrame notices the difference, locks the cursor and raises
  // the event through Lock.
  lockState = CursorLock::Locked;
}

void LockMousePanel::EachFrame() {
  // Compares with what is wanted of the cursor, so a change made elsewhere is also set back to
  // this panel's state.
  if (Cursor::Wanted().lock == lockState) return;
  Cursor::SetLock(lockState);
  Log("lockState " + ToText(lockState));
  lockState == CursorLock::Locked ? Lock() : Unlock();
}

// Goes to the cursor directly because it runs when the panel is disabled, when Unlock would return
// at once. `lockState` is kept, so a panel enabled again takes up its old state.
void LockMousePanel::FreeCursor() {
  Log("FreeCursor");
  Cursor::SetVisible(true);
  Cursor::SetLock(CursorLock::None);
}

void LockMousePanel::Log(const std::string& what) const {
  LogInfo("[LockCursor] LockMousePanel." + what, this);
}

void EscapeButtonHandler::EscapeKeyListener() {
  // Deactivating is enough to end its lock: it stays in the list, but inactive requesters don't
  // count.
  if (SceneObject* open = LockInputManager::LatestRequester()) return open->SetActive(false);
  exitPopUp->SetActive(true);
  if (!controller) controller = Owner().Get<input::GetKeyDownEventTrigger>();
  // Makes the trigger an exception, so that the key still works while the others are locked.
  if (keyDownKontroller) keyDownKontroller->OnInputLockInputs(controller);
}

}  // namespace zevrin::player::interaction
