/*
 * Turns the options of lobby calls into the JSON texts of their requests. Each request function
 * fills one body field by field and writes it; both searches share Filters and Sort, and lists
 * whose elements need converting go through ListOf. Nothing is kept between calls. The field names
 * are written out by hand, so renaming a member does not change what is sent.
 */
#include "quellin/periphery/lobbies/LobbyOptions.h"

#include <functional>

#include "engine/core/Console.h"

namespace quellin::periphery::lobbies {
namespace {

using engine::Json;
using engine::ToJson;

constexpr std::size_t kMaxFilters = 3;

/// Null where no list was given.
template <class T, class Element>
Json ListOf(const NullableList<T>& list, Element toJson) {
  if (!list) return {};
  // A given list without elements stays an empty list and does not become null. With invoke,
  // toJson can be a lambda, a method such as LobbyFilter::ToJson or a field such as
  // LobbyPlayer::id.
  Json elements = Json::List();
  for (const T& each : *list) elements.Add(std::invoke(toJson, each));
  return elements;
}

Json Filters(const FindLobbyOptions& options) {
  const auto& filters = options.lobbyFilters;
  // This only warns and does not shorten the list: of five filters, all five still go into the
  // body.
  if (filters && filters->size() > kMaxFilters) {
    engine::LogWarning(
        "Maximum amount of Lobby Filters are three. Additional Filters will be ignored.");
  }
  return ListOf(filters, &LobbyFilter::ToJson);
}

Json Sort(const FindLobbyOptions& options) {
  return ListOf(options.sort, [](const LobbySortOption& by) {
    return Json::Object{{"key", engine::ToText(by.key)}, {"desc", by.descending}};
  });
}

}  // namespace

CreateLobbyOptions CreateLobbyOptions::ForRoom(const cloud::RoomData& room) const {
  auto options = *this;
  if (!name) options.name = room.RoomName();
  if (!region) options.region = room.host.region;
  // A size below 1 counts as not given: 0 with a room for 8 gives 8, while 4 stays 4. The
  // simulator slug is the room's even if another was given.
  if (maxPlayers < 1) options.maxPlayers = room.maxPlayers;
  options.simulatorSlug = room.simSlug;
  return options;
}

std::string FetchLobbiesRequest(const FindLobbyOptions& options) {
  Json body;
  body.Set("filters", Filters(options));
  body.Set("limit", options.limit);
  body.Set("public_only", true);
  body.Set("sort", Sort(options));
  return WriteJson(body);
}

// The filters and their order come from find, the rest from create. The limit of find is not sent,
// as the caller gets a single lobby.
std::string FindLobbyRequest(const FindLobbyOptions& find, const CreateLobbyOptions& create) {
  Json body;
  body.Set("tag", ToJson(create.tag));
  body.Set("max_players", create.maxPlayers);
  body.Set("region", ToJson(create.region));
  body.Set("sim_slug", ToJson(create.simulatorSlug));
  body.Set("filters", Filters(find));
  body.Set("sort", Sort(find));
  body.Set("lobby_attr", ToJson(create.lobbyAttributes));
  body.Set("player_attr", ToJson(create.playerAttributes));
  return WriteJson(body);
}

std::string LobbyCreationRequest(const CreateLobbyOptions& options) {
  Json body;
  body.Set("tag", ToJson(options.tag));
  body.Set("name", ToJson(options.name));
  body.Set("max_players", options.maxPlayers);
  body.Set("unlisted", options.unlisted);
  body.Set("password", ToJson(options.password));
  body.Set("region", ToJson(options.region));
  body.Set("sim_slug", ToJson(options.simulatorSlug));
  body.Set("lobby_attr", ToJson(options.lobbyAttributes));
  body.Set("player_attr", ToJson(options.playerAttributes));
  return WriteJson(body);
}

std::string JoinLobbyRequest(const NullableList<CloudAttribute>& playerAttributes,
                             const NullableText& secret) {
  Json body;
  body.Set("secret", ToJson(secret));
  body.Set("attributes", ToJson(playerAttributes));
  return WriteJson(body);
}

std::string StatsRequest(const NullableList<std::string>& tags,
                         const NullableList<std::string>& regions) {
  Json body;
  body.Set("tags", ToJson(tags));
  body.Set("regions", ToJson(regions));
  return WriteJson(body);
}

std::string SendMessageRequest(const std::vector<std::string>& messages,
                               const MessageTargets& targets) {
  Json body;
  body.Set("messages", ToJson(messages));
  body.Set("targets", ListOf(targets, &LobbyPlayer::id));
  return WriteJson(body);
}

std::string SetAttributesRequest(const CloudAttributes& attributes) {
  Json body;
  body.Set("attributes", ToJson(attributes));
  return WriteJson(body);
}

std::string StartGameSessionRequest(const GameSessionOptions& options, const LobbyData& lobby) {
  Json body;
  // Only an absent number falls back to the lobby: with a lobby for 8, none gives 8 and 4 gives 4,
  // but a given 0 is sent as 0.
  body.Set("max_players", options.maxPlayers.value_or(lobby.maxPlayers));
  body.Set("unlist_lobby", options.unlistLobby);
  body.Set("close_lobby", options.closeLobby);
  body.Set("sim_payload", ToJson(options.simPayload));
  return WriteJson(body);
}

}  // namespace quellin::periphery::lobbies
