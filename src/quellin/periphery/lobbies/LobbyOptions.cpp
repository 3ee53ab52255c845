#include "quellin/periphery/lobbies/LobbyOptions.h"

#include "engine/core/Console.h"
#include "quellin/cloud/NullIfEmpty.h"

namespace quellin::periphery::lobbies {
namespace {

using cloud::NullIfEmpty;
using engine::Json;
using engine::ToJson;

constexpr std::size_t kMaxFilters = 3;

Json Filters(const FindLobbyOptions& options) {
  if (options.lobbyFilters.size() > kMaxFilters) {
    engine::LogWarning(
        "Maximum amount of Lobby Filters are three. Additional Filters will be ignored.");
  }
  Json filters;
  for (const auto& filter : options.lobbyFilters) filters.Add(filter.ToJson());
  return filters;
}

Json Sort(const FindLobbyOptions& options) {
  Json sort;
  for (const auto& [key, descending] : options.sort) {
    sort.Add(Json::Object{{"key", engine::ToText(key)}, {"desc", descending}});
  }
  return sort;
}

}  // namespace

CreateLobbyOptions CreateLobbyOptions::ForRoom(const cloud::RoomData& room) const {
  auto options = *this;
  if (!name) options.name = room.RoomName();
  if (!region) options.region = room.host.region;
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

std::string FindLobbyRequest(const FindLobbyOptions& find, const CreateLobbyOptions& create) {
  Json body;
  body.Set("tag", ToJson(create.tag));
  body.Set("max_players", create.maxPlayers);
  body.Set("region", ToJson(create.region));
  body.Set("sim_slug", ToJson(create.simulatorSlug));
  body.Set("filters", Filters(find));
  body.Set("sort", Sort(find));
  body.Set("lobby_attr", NullIfEmpty(create.lobbyAttributes));
  body.Set("player_attr", NullIfEmpty(create.playerAttributes));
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
  body.Set("lobby_attr", NullIfEmpty(options.lobbyAttributes));
  body.Set("player_attr", NullIfEmpty(options.playerAttributes));
  return WriteJson(body);
}

std::string JoinLobbyRequest(const CloudAttributes& playerAttributes, const NullableText& secret) {
  Json body;
  body.Set("secret", ToJson(secret));
  body.Set("attributes", NullIfEmpty(playerAttributes));
  return WriteJson(body);
}

std::string StatsRequest(const std::vector<std::string>& tags,
                         const std::vector<std::string>& regions) {
  Json body;
  body.Set("tags", NullIfEmpty(tags));
  body.Set("regions", NullIfEmpty(regions));
  return WriteJson(body);
}

std::string SendMessageRequest(const std::vector<std::string>& messages,
                               const MessageTargets& targets) {
  Json ids, body;
  if (targets) {
    ids = Json::List();
    for (const auto& player : *targets) ids.Add(player.id);
  }
  body.Set("messages", ToJson(messages));
  body.Set("targets", ids);
  return WriteJson(body);
}

std::string SetAttributesRequest(const CloudAttributes& attributes) {
  Json body;
  body.Set("attributes", ToJson(attributes));
  return WriteJson(body);
}

std::string StartGameSessionRequest(const GameSessionOptions& options, const LobbyData& lobby) {
  Json body;
  body.Set("max_players", options.maxPlayers.value_or(lobby.maxPlayers));
  body.Set("unlist_lobby", options.unlistLobby);
  body.Set("close_lobby", options.closeLobby);
  body.Set("sim_payload", ToJson(options.simPayload));
  return WriteJson(body);
}

}  // namespace quellin::periphery::lobbies
