#pragma once
#include <memory>
#include <string>

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/RequestResponse.h"
#include "quellin/periphery/lobbies/LobbyOptions.h"

namespace quellin::periphery::lobbies {

class LobbiesService;

/// What only the owner of a lobby may do. It is the cloud that checks. Nothing here waits for the
/// throttle: what comes too early fails.
class LobbyOwnerSession {
 public:
  using Callback = cloud::RequestCallback<bool>;

  /// Shares the record with the LobbySession that hands this out.
  LobbyOwnerSession(std::shared_ptr<LobbyData> lobby, std::shared_ptr<cloud::AuthClient> auth,
                    std::weak_ptr<LobbiesService> service)
      : lobby_(std::move(lobby)), auth_(std::move(auth)), service_(std::move(service)) {}

  void KickPlayer(const LobbyPlayer& player, Callback callback) const;
  engine::Task<bool> KickPlayerAsync(const LobbyPlayer& player) const;

  /// The sessions' records have them once the cloud has agreed.
  void AddOrUpdateLobbyAttributes(CloudAttributes attributes, Callback callback) const;
  engine::Task<bool> AddOrUpdateLobbyAttributesAsync(CloudAttributes attributes) const;
  double GetAddOrUpdateLobbyAttributesCooldown() const;  // seconds

  /// Whether searches find the lobby.
  void ListLobby(Callback callback) const;
  engine::Task<bool> ListLobbyAsync() const;
  void UnlistLobby(Callback callback) const;
  engine::Task<bool> UnlistLobbyAsync() const;

  /// Whether more players can join.
  void CloseLobby(Callback callback) const;
  engine::Task<bool> CloseLobbyAsync() const;
  void OpenLobby(Callback callback) const;
  engine::Task<bool> OpenLobbyAsync() const;

  /// Has the cloud make a room. All players hear of it by LobbiesService::OnPlaySessionStarted.
  void StartGameSession(Callback callback, const GameSessionOptions& options = {}) const;
  engine::Task<bool> StartGameSessionAsync(const GameSessionOptions& options = {}) const;

 private:
  engine::Task<bool> Kick(const std::string& name, const LobbyPlayer& player) const;
  engine::Task<bool> SetAttributes(std::string name, CloudAttributes attributes) const;
  engine::Task<bool> Post(const std::string& name, const char* action,
                          std::optional<std::string> body = {}) const;
  engine::Task<bool> Send(cloud::Request request) const;

  std::shared_ptr<LobbyData> lobby_;
  std::shared_ptr<cloud::AuthClient> auth_;
  std::weak_ptr<LobbiesService> service_;  // has the lobby's other records
};

}  // namespace quellin::periphery::lobbies
