#include "engine/input/Cursor.h"

#include "engine/core/Acting.h"

namespace engine {
namespace {

CursorLock currentLock = CursorLock::None;
bool isVisible = true;
bool isNeeded = false;

bool MayTake() {
  return !isNeeded || Acting::Now() == Actor::Program;
}

}  // namespace

CursorLock Cursor::Lock() {
  return currentLock;
}
void Cursor::SetLock(CursorLock lock) {
  if (lock != CursorLock::None && !MayTake()) return;
  if (std::exchange(currentLock, lock) != lock) Changed().Raise();
}
void Cursor::SetNeeded(bool needed) {
  isNeeded = needed;
}

bool Cursor::IsVisible() {
  return isVisible;
}
void Cursor::SetVisible(bool visible) {
  if (!visible && !MayTake()) return;
  if (std::exchange(isVisible, visible) != visible) Changed().Raise();
}

Notice<>& Cursor::Changed() {
  static auto* notice = new Notice<>("When the cursor changed");
  return *notice;
}

}  // namespace engine
