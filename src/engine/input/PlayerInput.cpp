/*
 * Switches one map of the asset on and off, counting its users in a multiset that all players
 * share.
 */
#include "engine/input/PlayerInput.h"

#include "engine/core/Console.h"

namespace engine {

namespace {

/// One for each input that is enabled.
std::multiset<InputMap*>& WantedMaps() {
  static std::multiset<InputMap*> maps;
  return maps;
}

}  // namespace

InputMap* PlayerInput::FindMap() const {
  return actions ? actions->FindMap(map) : nullptr;
}

void PlayerInput::WhenEnabled() {
  wanted_ = FindMap();
  if (wanted_) {
    WantedMaps().insert(wanted_);
    wanted_->Enable();
  } else if (actions) {
    LogWarning("The player has no input: " + actions->name + " has no map " + map, this);
  }
}

void PlayerInput::WhenDisabled() {
  auto& maps = WantedMaps();
  // Erases a single entry by iterator, since erasing by value would drop every other user of the
  // map too. A null is never inserted, so it finds nothing.
  if (const auto own = maps.find(std::exchange(wanted_, nullptr)); own != maps.end()) {
    maps.erase(own);
  }
  InputMap* found = FindMap();
  if (!found || maps.contains(found)) return;
  for (InputAction* action : found->Actions()) action->DisableWithMap();
}

}  // namespace engine
