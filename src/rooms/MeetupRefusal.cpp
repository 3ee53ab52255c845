/*
 * Keeps the latest refusal in a static reason until a text is enabled, which shows it once and
 * then returns to its own entry.
 */
#include "rooms/MeetupRefusal.h"

#include "engine/ui/LocalizedText.h"

namespace zevrin::rooms {

void MeetupRefusal::Note(const session::Outcome& outcome) {
  constexpr int kNotFound = 404;
  reason_ = outcome.status == kNotFound ? kMissing : "";
  if (outcome.IsPassing()) reason_ = "unreachable";
  if (outcome.kind == session::Outcome::SignedOut) reason_ = "signedOut";
}

void MeetupRefusal::WhenEnabled() {
  auto& text = Owner().Need<engine::LocalizedText>();
  // Remembered before SetEntry first replaces it, so that it can come back.
  if (entry_.empty()) entry_ = text.text.entry;
  const std::string reason = std::exchange(reason_, "");
  text.SetEntry(reason.empty() ? entry_ : reason);
}

}  // namespace zevrin::rooms
