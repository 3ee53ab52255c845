#pragma once
#include <string>

#include "rooms/Acquaintances.h"
#include "rooms/Missed.h"
#include "rooms/Outbox.h"

namespace zevrin::rooms {

/// Sees to it that outages take nothing out of what is written in a space. It belongs to the chat
/// of the local player.
class Conversation {
 public:
  explicit Conversation(const Chat& own);

  void EachFrame();
  void LoseConnection(bool isCutOff);
  /// With the avatar.
  void End();
  /// What another player's client has told this one alone. False if it is a line.
  bool TakeAside(const std::string& text);

  Acquaintances others;
  Outbox outbox;
  Missed missed;
};

}  // namespace zevrin::rooms
