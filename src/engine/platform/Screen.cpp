/*
 * Keeps the screen's size and mode in one state, which Set replaces as a whole, with sides of at
 * least one pixel.
 */
#include "engine/platform/Screen.h"

#include <algorithm>

namespace engine {
namespace {

struct ScreenState {
  int width = 1280, height = 720;
  bool fullScreen = false;
  friend bool operator==(const ScreenState&, const ScreenState&) = default;
} screen;

}  // namespace

int Screen::Width() {
  return screen.width;
}
int Screen::Height() {
  return screen.height;
}
bool Screen::IsFullScreen() {
  return screen.fullScreen;
}

void Screen::Set(int width, int height, bool fullScreen) {
  const ScreenState wanted{std::max(1, width), std::max(1, height), fullScreen};
  // The state is stored before anybody is told, so listeners already read the new one; setting the
  // same again tells nobody.
  if (std::exchange(screen, wanted) != wanted) Changed().Raise();
}

Notice<>& Screen::Changed() {
  static auto* notice = new Notice<>("The screen changed");
  return *notice;
}

}  // namespace engine
