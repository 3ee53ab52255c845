#include "engine/view/Window.h"

#include <EGL/egl.h>
#include <SDL2/SDL.h>

#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <utility>

#include "engine/core/Console.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/PixelDensity.h"
#include "engine/platform/Screen.h"
#include "engine/view/EyeDisplay.h"
#include "engine/view/ViewSettings.h"
#include "engine/view/XServer.h"

namespace engine {
namespace {

SDL_Window* window = nullptr;

/// In proportion to all else on the screen, as far as there is room.
SDL_Point FirstSize() {
  const std::string driver = SDL_GetCurrentVideoDriver();
  double scale = driver == "x11" ? XServer::Scale() : 1;
  SDL_Rect room;
  if (SDL_GetDisplayUsableBounds(0, &room) == 0) {
    scale = std::min({scale, static_cast<double>(room.w) / Screen::Width(),
                      static_cast<double>(room.h) / Screen::Height()});
  }
  scale = std::max(scale, 1.0);
  return {static_cast<int>(Screen::Width() * scale), static_cast<int>(Screen::Height() * scale)};
}

bool TryToOpen(const std::string& title) {
  SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
  // Otherwise it would go on to displays that nobody sees.
  SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, std::getenv("DISPLAY") ? "x11" : "wayland",
                          SDL_HINT_DEFAULT);
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
  const SDL_Point size = FirstSize();
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  window =
      SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x,
                       size.y, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  return window && SDL_GL_CreateContext(window);
}

/// The frame that a desktop puts around it, which is known only a little later, must have room on
/// the screen, too.
void MakeRoomForFrame() {
  SDL_Rect room;
  if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window), &room) != 0) return;
  constexpr int kWidest = 100;
  int width, height, top = 0, left, bottom, right;
  SDL_GetWindowSize(window, &width, &height);
  if (width + kWidest <= room.w && height + kWidest <= room.h) return;
  for (int i = 0; i < 20 && top == 0; ++i) {
    SDL_Delay(10);
    SDL_PumpEvents();
    if (SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right) != 0) return;
  }
  room = {room.x + left, room.y + top, room.w - left - right, room.h - top - bottom};
  const SDL_Point size{std::min(width, room.w), std::min(height, room.h)};
  SDL_SetWindowSize(window, size.x, size.y);
  SDL_SetWindowPosition(window, room.x + (room.w - size.x) / 2, room.y + (room.h - size.y) / 2);
}

/// What somebody asks of the screen, the window does. What the user does to the window has
/// happened already.
void FollowScreen() {
  if (!window) return;
  const bool isFull = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN;
  if (isFull != Screen::IsFullScreen()) {
    SDL_SetWindowFullscreen(window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
  }
  if (Screen::IsFullScreen()) return;  // then it is as large as the display
  int width, height, pixelWidth, pixelHeight;
  SDL_GetWindowSize(window, &width, &height);
  SDL_GetWindowSizeInPixels(window, &pixelWidth, &pixelHeight);
  if (pixelWidth == Screen::Width() && pixelHeight == Screen::Height()) return;
  SDL_SetWindowSize(window, Screen::Width() * width / pixelWidth,
                    Screen::Height() * height / pixelHeight);
}

void FollowSettings() {
  static int vSyncCount = -1;
  // A headset's display sets the pace, and waiting for two would halve it.
  const int wanted = EyeDisplay::InUse() ? 0 : ViewSettings::VSyncCount();
  if (std::exchange(vSyncCount, wanted) != wanted) SDL_GL_SetSwapInterval(wanted);
  // Both do nothing where it is so already.
  if (ViewSettings::SleepTimeout() == ViewSettings::kNeverSleep) {
    SDL_DisableScreenSaver();
  } else {
    SDL_EnableScreenSaver();
  }
}

}  // namespace

void Window::Open(const std::string& title) {
  if (eglGetCurrentContext()) throw std::logic_error("The window comes before the first picture");
  if (!Device::HasDisplay()) return;
  if (!TryToOpen(title)) {
    LogWarning("No window can be opened: " + std::string(SDL_GetError()));
    if (window) SDL_DestroyWindow(window);
    window = nullptr;
    return;
  }
  XServer::WhenLost(window, [] {
    window = nullptr;
    Application::End();
  });
  float pixelsPerInch = 0;
  if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &pixelsPerInch, nullptr, nullptr) == 0) {
    PixelDensity::Set(pixelsPerInch);
  }
  if (Device::IsPhone()) {
    SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
  } else {
    MakeRoomForFrame();
  }
  int width, height;
  SDL_GetWindowSizeInPixels(window, &width, &height);
  Screen::Set(width, height, Device::IsPhone());
  Screen::Changed().Add(FollowScreen);
}

bool Window::IsOpen() {
  return window != nullptr;
}
bool Window::IsSeen() {
  return window && !(SDL_GetWindowFlags(window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
}
void Window::Present() {
  FollowSettings();
  SDL_GL_SwapWindow(window);
}

}  // namespace engine
