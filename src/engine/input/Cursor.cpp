#include "engine/input/Cursor.h"

namespace engine {
namespace {

CursorLock currentLock = CursorLock::None;
bool isVisible = true;

}  // namespace

CursorLock Cursor::Lock() {
  return currentLock;
}
void Cursor::SetLock(CursorLock lock) {
  if (std::exchange(currentLock, lock) != lock) Changed().Raise();
}

bool Cursor::IsVisible() {
  return isVisible;
}
void Cursor::SetVisible(bool visible) {
  if (std::exchange(isVisible, visible) != visible) Changed().Raise();
}

Notice<>& Cursor::Changed() {
  static auto* notice = new Notice<>("When the cursor changed");
  return *notice;
}

}  // namespace engine
