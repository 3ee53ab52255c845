#pragma once
#include <optional>
#include <string>
#include <vector>

#include "quellin/periphery/lobbies/LobbyData.h"
#include "quellin/periphery/lobbies/LobbyFilter.h"

// What a player may wish of a lobby, and how the cloud is told. What he leaves out is sent as
// null.

namespace quellin::periphery::lobbies {

/// What a new lobby shall be like.
struct CreateLobbyOptions {
  NullableText name;
  NullableText tag;
  int maxPlayers = 0;
  bool unlisted = false;
  NullableText password;
  NullableList<CloudAttribute> lobbyAttributes;
  NullableList<CloudAttribute> playerAttributes;  // of its maker
  NullableText region;
  NullableText simulatorSlug;

  /// These options for a room's simulator. Name, region and size are the room's unless they are
  /// given.
  CreateLobbyOptions ForRoom(const cloud::RoomData& room) const;
};

enum class SortOptions { createdAt, tag, maxPlayers, numPlayers };
BOOST_DESCRIBE_ENUM(SortOptions, createdAt, tag, maxPlayers, numPlayers)

struct LobbySortOption {
  SortOptions key = SortOptions::createdAt;
  bool descending = false;
};

/// Which lobbies are looked for.
struct FindLobbyOptions {
  NullableList<LobbyFilter> lobbyFilters;  // the cloud heeds three
  NullableList<LobbySortOption> sort;
  int limit = 10;
};

/// How the game of a lobby shall begin.
struct GameSessionOptions {
  std::optional<int> maxPlayers;  // of its room; else as many as the lobby takes
  bool unlistLobby = true;
  bool closeLobby = false;
  NullableText simPayload;  // for the simulator
};

/// To whom a message goes. None: to everybody.
using MessageTargets = NullableList<LobbyPlayer>;

// The bodies of the requests.
std::string FetchLobbiesRequest(const FindLobbyOptions& options);
std::string FindLobbyRequest(const FindLobbyOptions& find, const CreateLobbyOptions& create);
std::string LobbyCreationRequest(const CreateLobbyOptions& options);
std::string JoinLobbyRequest(const NullableList<CloudAttribute>& playerAttributes,
                             const NullableText& secret);
std::string StatsRequest(const NullableList<std::string>& tags,
                         const NullableList<std::string>& regions);
std::string SendMessageRequest(const std::vector<std::string>& messages,
                               const MessageTargets& targets);
std::string SetAttributesRequest(const CloudAttributes& attributes);
std::string StartGameSessionRequest(const GameSessionOptions& options, const LobbyData& lobby);

}  // namespace quellin::periphery::lobbies
