/*
 * Sends the orders of a lobby's owner, such as kicking a player or closing the lobby, as requests
 * about the lobby in lobby_. The callback form and the Async form of an order make the same task
 * under different names, and the callback form hands it to Report. Kick and Post build a request
 * and pass it to Send. SetAttributes also changes the local records once the cloud has answered.
 */
#include "quellin/periphery/lobbies/LobbyOwnerSession.h"

#include "quellin/periphery/lobbies/LobbiesService.h"
#include "quellin/periphery/lobbies/LobbyRequest.h"

namespace quellin::periphery::lobbies {

using cloud::Report;
using engine::Task;

void LobbyOwnerSession::KickPlayer(const LobbyPlayer& player, Callback callback) const {
  Report(Kick("KickPlayer", player), std::move(callback));
}
Task<bool> LobbyOwnerSession::KickPlayerAsync(const LobbyPlayer& player) const {
  return Kick("KickPlayerAsync", player);
}

void LobbyOwnerSession::AddOrUpdateLobbyAttributes(CloudAttributes attributes,
                                                   Callback callback) const {
  Report(SetAttributes("AddOrUpdateLobbyAttributes", std::move(attributes)), std::move(callback));
}
Task<bool> LobbyOwnerSession::AddOrUpdateLobbyAttributesAsync(CloudAttributes attributes) const {
  return SetAttributes("AddOrUpdateLobbyAttributesAsync", std::move(attributes));
}
double LobbyOwnerSession::GetAddOrUpdateLobbyAttributesCooldown() const {
  // Method and path have to stay the same as in SetAttributes, or this would ask about another
  // request.
  return CooldownOf(*auth_, "PATCH", {lobby_->id, "attrs"});
}

void LobbyOwnerSession::ListLobby(Callback callback) const {
  Report(Post("ListLobby", "list"), std::move(callback));
}
Task<bool> LobbyOwnerSession::ListLobbyAsync() const {
  return Post("ListLobbyAsync", "list");
}

void LobbyOwnerSession::UnlistLobby(Callback callback) const {
  Report(Post("UnlistLobby", "unlist"), std::move(callback));
}
Task<bool> LobbyOwnerSession::UnlistLobbyAsync() const {
  return Post("UnlistLobbyAsync", "unlist");
}

void LobbyOwnerSession::CloseLobby(Callback callback) const {
  Report(Post("CloseLobby", "close"), std::move(callback));
}
Task<bool> LobbyOwnerSession::CloseLobbyAsync() const {
  return Post("CloseLobbyAsync", "close");
}

void LobbyOwnerSession::OpenLobby(Callback callback) const {
  Report(Post("OpenLobby", "open"), std::move(callback));
}
Task<bool> LobbyOwnerSession::OpenLobbyAsync() const {
  return Post("OpenLobbyAsync", "open");
}

void LobbyOwnerSession::StartGameSession(Callback callback,
                                         const GameSessionOptions& options) const {
  Report(Post("StartGameSession", "play", StartGameSessionRequest(options, *lobby_)),
         std::move(callback));
}
Task<bool> LobbyOwnerSession::StartGameSessionAsync(const GameSessionOptions& options) const {
  return Post("StartGameSessionAsync", "play", StartGameSessionRequest(options, *lobby_));
}

Task<bool> LobbyOwnerSession::Kick(const std::string& name, const LobbyPlayer& player) const {
  // The request is complete before Send gets it by value, so name and player need not outlive this
  // call. Lobby L1 and player P7 give the path parts L1, players, P7.
  return Send(LobbyRequest(name, "DELETE", {lobby_->id, "players", player.id}));
}

Task<bool> LobbyOwnerSession::SetAttributes(std::string name, CloudAttributes attributes) const {
  const auto lobby = lobby_;  // this may be gone when the answer comes
  const auto known = service_;
  const auto request =
      LobbyRequest(name, "PATCH", {lobby->id, "attrs"}, SetAttributesRequest(attributes));
  // If this throws, the records stay as they were, since they are changed only after it.
  co_await Send(request);
  const auto take = [&](LobbyData& record) { MergeAttributes(record.attributes, attributes); };
  // Locked only now, so that the wait does not keep the service alive. If it is gone, the change
  // goes just to the record kept above.
  const auto service = known.lock();
  service ? service->ForEachRecordOf(lobby->id, take) : take(*lobby);
  co_return true;
}

Task<bool> LobbyOwnerSession::Post(const std::string& name, const char* action,
                                   std::optional<std::string> body) const {
  return Send(LobbyRequest(name, "POST", {lobby_->id, action}, std::move(body)));
}

Task<bool> LobbyOwnerSession::Send(cloud::Request request) const {
  request.name = "LobbyOwnerSession." + request.name;
  // The answer itself is dropped: true means that the await ended without an exception, and an
  // exception passes on to whoever awaits the task.
  co_await auth_->SendRequest(request);
  co_return true;
}

}  // namespace quellin::periphery::lobbies
