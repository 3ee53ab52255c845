#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "engine/text/Signature.h"
#include "quellin/foundation/ClientID.h"
#include "rooms/Aside.h"

namespace zevrin::rooms {

/// What one client shows another, so that his player is known again: anybody can take a name and
/// the number of a voice. It is worth nothing for others, or in another room.
struct Card {
  struct Way {
    std::uint64_t room;
    quellin::ClientID from, to;
  };

  std::string key;       // his own
  double missedFor = 0;  // so many seconds ago began what he may have missed; 0: nothing

  static Aside Write(const engine::Signer& signer, const Way& way, double missedFor);
  static bool IsCard(const Aside& aside);
  /// None if he hasn't signed it for this way.
  static std::optional<Card> Read(const Aside& aside, const Way& way);
};

}  // namespace zevrin::rooms
