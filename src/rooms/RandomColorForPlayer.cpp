#include "rooms/RandomColorForPlayer.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::rooms {

void RandomColorForPlayer::WhenCreated() {
  if (!sync) sync = Owner().GetUpwards<quellin::sync::QuellinSync>();
  engine::LogInfo("[RandomColorForPlayer] sync " + (sync ? sync->Describe() : ""), this);
}

void RandomColorForPlayer::WhenStarted() {
  const auto* bridge = sync->QuellinBridge();
  if (!bridge || !sync->HasStateAuthority() || colorsPalette.empty()) return;
  const int index = static_cast<int>(bridge->ClientID().id % colorsPalette.size());
  InvokeOnColorSet(0, index);
  selectedColorIndex = index;
}

void RandomColorForPlayer::InvokeOnColorSet(const int&, const int& newValue) {
  const auto index = static_cast<std::size_t>(newValue);
  if (index >= colorsPalette.size()) {
    engine::LogWarning(engine::Format("[RandomColorForPlayer] There is no colour {0}", newValue),
                       this);
    return;
  }
  onColorSet.Raise(colorsPalette[index]);
}

}  // namespace zevrin::rooms
