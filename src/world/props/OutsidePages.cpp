/*
 * Hands a game's name to the embedding page as an "openKestrahub" custom event.
 */
#include "world/props/OutsidePages.h"

#include "session/ZevWebGLBrige.h"

namespace zevrin::world::props {

void Kestrahub::OpenGameWindow(const std::string& name) {
  session::ZevWebGLBrige::DispatchEngineCustomEvent("openKestrahub", name);
}

}  // namespace zevrin::world::props
