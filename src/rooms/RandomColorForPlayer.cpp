#include "rooms/RandomColorForPlayer.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::rooms {

void RandomColorForPlayer::WhenCreated() {
  if (!sync) sync = Owner().GetUpwards<quellin::sync::QuellinSync>();
  engine::LogInfo("[RandomColorForPlayer] sync " + (sync ? sync->Describe() : ""), this);
}

void RandomColorForPlayer::WhenStarted() {
  StartRoutine(Begin());
}

/// Before the object has joined, nobody knows yet which client the player's is.
engine::Routine RandomColorForPlayer::Begin() {
  while (!sync->EntityState()) co_await engine::NextFrame();
  if (colorsPalette.empty()) co_return;
  if (sync->HasStateAuthority()) {
    const auto client = sync->QuellinBridge()->ClientID().id;
    selectedColorIndex = static_cast<int>(client % colorsPalette.size());
  }
  // The first index is no news to a copy.
  if (!hasColor_ || sync->HasStateAuthority()) InvokeOnColorSet(0, selectedColorIndex);
}

void RandomColorForPlayer::InvokeOnColorSet(const int&, const int& newValue) {
  const auto index = static_cast<std::size_t>(newValue);
  if (index >= colorsPalette.size()) {
    engine::LogWarning(engine::Format("[RandomColorForPlayer] There is no colour {0}", newValue),
                       this);
    return;
  }
  hasColor_ = true;
  onColorSet.Raise(colorsPalette[index]);
}

}  // namespace zevrin::rooms
