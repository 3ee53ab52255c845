#pragma once
#include <compare>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "quellin/cloud/Identifiers.h"
#include "quellin/cloud/RoomData.h"
#include "quellin/periphery/lobbies/CloudAttribute.h"

// What the cloud tells about lobbies.

namespace quellin::periphery::lobbies {

/// Somebody in a lobby. Two are the same when their ids are.
struct LobbyPlayer {
  std::string id;  // of his account
  std::string username;
  CloudAttributes attributes;

  cloud::PlayerAccountId Id() const { return {id}; }
  std::optional<CloudAttribute> GetAttribute(std::string_view key) const {
    return FindAttribute(attributes, key);
  }

  bool operator==(const LobbyPlayer& other) const { return id == other.id; }
  std::strong_ordering operator<=>(const LobbyPlayer& other) const { return id <=> other.id; }
};
BOOST_DESCRIBE_STRUCT(LobbyPlayer, (), (id, username, attributes))

/// A place where players gather before they play.
struct LobbyData {
  std::string id;
  std::string name;
  std::string region;
  std::string tag;
  int maxPlayers = 0;
  bool closed = false;     // nobody can join
  bool unlisted = false;   // no search finds it
  bool isPrivate = false;  // it has a password
  std::string ownerId;
  std::string simulatorSlug;
  std::int64_t roomId = 0;
  std::optional<cloud::RoomData> roomData;          // once its game has started
  std::optional<std::vector<LobbyPlayer>> players;  // none when the cloud did not say
  CloudAttributes attributes;

  cloud::PlayerAccountId OwnerId() const { return {ownerId}; }
  std::span<const LobbyPlayer> Players() const;
  /// None when he is not listed.
  const LobbyPlayer* FindPlayer(std::string_view playerId) const;
  LobbyPlayer* FindPlayer(std::string_view playerId);
  std::optional<CloudAttribute> GetAttribute(std::string_view key) const {
    return FindAttribute(attributes, key);
  }
  std::string ToString() const;

  static constexpr engine::JsonName jsonNames[] = {
      {"maxPlayers", "max_players"}, {"isPrivate", "private"}, {"ownerId", "owner_id"},
      {"simulatorSlug", "sim_slug"}, {"roomId", "room_id"},    {"roomData", "room"},
  };
  bool operator==(const LobbyData&) const = default;
};
BOOST_DESCRIBE_STRUCT(LobbyData, (),
                      (id, name, region, tag, maxPlayers, closed, unlisted, isPrivate, ownerId,
                       simulatorSlug, roomId, roomData, players, attributes))

/// How many players there are in one region, or under one tag.
struct LobbyPlayersFilteredStats {
  int playersInLobbies = 0;
  int playersInRooms = 0;
  std::string filter;  // the region or the tag

  static constexpr engine::JsonName jsonNames[] = {{"playersInLobbies", "in_lobbies"},
                                                   {"playersInRooms", "in_rooms"}};
};
BOOST_DESCRIBE_STRUCT(LobbyPlayersFilteredStats, (), (playersInLobbies, playersInRooms, filter))

struct LobbyPlayerStats {
  int playersOnline = 0;
  int playersInLobbies = 0;
  int playersInRooms = 0;
  std::vector<LobbyPlayersFilteredStats> regions;  // those that were asked for
  std::vector<LobbyPlayersFilteredStats> tags;

  static constexpr engine::JsonName jsonNames[] = {{"playersOnline", "online"},
                                                   {"playersInLobbies", "in_lobbies"},
                                                   {"playersInRooms", "in_rooms"}};
};
BOOST_DESCRIBE_STRUCT(LobbyPlayerStats, (),
                      (playersOnline, playersInLobbies, playersInRooms, regions, tags))

struct LobbyStats {
  LobbyPlayerStats playersStats;

  static constexpr engine::JsonName jsonNames[] = {{"playersStats", "players"}};
};
BOOST_DESCRIBE_STRUCT(LobbyStats, (), (playersStats))

/// What another player of a lobby has sent.
struct MessagesReceived {
  std::string lobbyId;
  std::string playerSenderId;
  int time = 0;  // seconds since 1970
  std::vector<std::string> messages;

  static constexpr engine::JsonName jsonNames[] = {{"lobbyId", "lobby_id"},
                                                   {"playerSenderId", "player_id"}};
};
BOOST_DESCRIBE_STRUCT(MessagesReceived, (), (lobbyId, playerSenderId, time, messages))

}  // namespace quellin::periphery::lobbies
