/*
 * Reads a lobby's optional player list, finds a player in it by id, and writes the lobby as short
 * text.
 */
#include "quellin/periphery/lobbies/LobbyData.h"

#include <algorithm>
#include <utility>

namespace quellin::periphery::lobbies {

std::span<const LobbyPlayer> LobbyData::Players() const {
  if (!players) return {};
  return *players;
}

// The pointer leads into the players vector itself, so it holds only until that list is changed or
// replaced.
const LobbyPlayer* LobbyData::FindPlayer(std::string_view playerId) const {
  const auto all = Players();
  const auto found = std::ranges::find(all, playerId, &LobbyPlayer::id);
  return found == all.end() ? nullptr : &*found;
}

LobbyPlayer* LobbyData::FindPlayer(std::string_view playerId) {
  return const_cast<LobbyPlayer*>(std::as_const(*this).FindPlayer(playerId));
}

std::string LobbyData::ToString() const {
  return "LobbySession(Name:\"" + name + "\", Id:\"" + id + "\")";
}

}  // namespace quellin::periphery::lobbies
