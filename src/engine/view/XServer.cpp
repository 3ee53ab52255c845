#include "engine/view/XServer.h"

#include <SDL2/SDL_syswm.h>
#include <X11/Xlib.h>

#include <poll.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <thread>

#include "engine/core/Guard.h"
#include "engine/platform/Preferences.h"

namespace engine {
namespace {

void (*whenLost)() = nullptr;
std::atomic<bool> isEnding = false;

void SavePreferences() {
  Guarded("Saving the preferences", nullptr, Preferences::Save);
}

/// Whoever still asks something of the server in the call comes here once more.
[[noreturn]] void EndProcess() {
  if (!isEnding.exchange(true)) {
    SavePreferences();
    whenLost();
  }
  std::_Exit(EXIT_FAILURE);
}

/// The software that draws without a graphics card may go on showing a picture for ever, and then
/// the main thread learns nothing.
void Watch(int connection) {
  constexpr auto kPatience = std::chrono::seconds(4);
  pollfd server{.fd = connection, .events = POLLRDHUP, .revents = 0};
  while (poll(&server, 1, -1) < 0) {
  }
  std::this_thread::sleep_for(kPatience);
  if (!isEnding.exchange(true)) SavePreferences();
  std::_Exit(EXIT_FAILURE);
}

}  // namespace

double XServer::Scale() {
  constexpr double kUsualDpi = 96, kLargest = 4, kInch = 25.4;
  Display* display = XOpenDisplay(nullptr);
  if (!display) return 1;
  const char* wanted = XGetDefault(display, "Xft", "dpi");
  const int screen = DefaultScreen(display);
  const double dpi = wanted ? std::strtod(wanted, nullptr)
                            : DisplayHeight(display, screen) * kInch /
                                  std::max(DisplayHeightMM(display, screen), 1);
  XCloseDisplay(display);
  const double quarters = std::round(4 * dpi / kUsualDpi);  // many servers claim 100 dpi
  return std::clamp(quarters / 4, 1.0, kLargest);
}

void XServer::WhenLost(SDL_Window* window, void (*call)()) {
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
  whenLost = call;
  XSetIOErrorHandler([](Display*) -> int { EndProcess(); });
  std::thread(Watch, XConnectionNumber(info.info.x11.display)).detach();
}

}  // namespace engine
