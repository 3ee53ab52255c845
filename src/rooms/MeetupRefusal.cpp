#include "rooms/MeetupRefusal.h"

#include "engine/ui/LocalizedText.h"

namespace zevrin::rooms {

void MeetupRefusal::WhenEnabled() {
  auto& text = Owner().Need<engine::LocalizedText>();
  if (entry_.empty()) entry_ = text.text.entry;
  text.SetEntry(std::exchange(isUnknown_, false) ? "unreachable" : entry_);
}

}  // namespace zevrin::rooms
