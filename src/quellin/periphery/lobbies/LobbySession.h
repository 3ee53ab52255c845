#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "quellin/periphery/lobbies/LobbyOwnerSession.h"

namespace quellin::periphery::lobbies {

class LobbiesService;

/// A lobby that the player belongs to, kept up to date by what the cloud says unasked. It ends when
/// he leaves, is thrown out or logs out, or with Dispose(); what it knew last can still be read.
/// Nothing here waits for the throttle: what comes too early fails. Main thread only.
class LobbySession : public std::enable_shared_from_this<LobbySession> {
 public:
  using Ptr = std::shared_ptr<LobbySession>;
  using Callback = cloud::RequestCallback<bool>;

  /// Has ended already if the record does not list the player.
  LobbySession(std::weak_ptr<LobbiesService> service, LobbyData lobby,
               std::shared_ptr<cloud::AuthClient> auth);
  /// Warns when it has not ended.
  ~LobbySession();
  LobbySession(const LobbySession&) = delete;
  LobbySession& operator=(const LobbySession&) = delete;

  /// Stops listening. The player stays in the lobby.
  void Dispose();
  bool IsDisposed() const { return isDisposed_; }

  const LobbyData& GetLobbyData() const { return *lobby_; }
  std::optional<LobbyPlayer> MyPlayer() const;
  /// While the lobby's owner is not listed, the last one who was.
  LobbyPlayer OwnerPlayer() const;
  /// None unless the player owns the lobby.
  std::optional<LobbyOwnerSession> LobbyOwnerActions() const;
  std::string ToString() const;

  Signal<LobbySession&, const MessagesReceived&> OnMessageReceived;
  Signal<LobbySession&, const LobbyPlayer&> OnPlayerJoined;
  Signal<LobbySession&, const LobbyPlayer&, const std::string&> OnPlayerLeft;  // and why
  Signal<LobbySession&, const LobbyPlayer&> OnLobbyOwnerChanged;
  // These two tell all attributes, not only the changed ones.
  Signal<LobbySession&, const LobbyPlayer&, const CloudAttributes&> OnPlayerAttributesChanged;
  Signal<LobbySession&, const CloudAttributes&> OnLobbyAttributesChanged;
  Signal<LobbySession&> OnLobbyUpdated;  // after each of the above but a message
  Signal<LobbySession&> OnLobbyDisposed;
  bool HasListeners() const;

  /// Takes the cloud's record anew, without telling what has changed.
  void RefreshLobby(std::function<void()> onFinished);
  engine::Task<> RefreshLobbyAsync();

  // Once the session has ended, these throw a RequestException, and their tasks fail with it.
  void LeaveLobby(Callback callback);
  engine::Task<bool> LeaveLobbyAsync();

  void SendMessage(std::vector<std::string> messages, Callback callback,
                   MessageTargets targets = {});
  engine::Task<bool> SendMessageAsync(std::vector<std::string> messages,
                                      MessageTargets targets = {});
  double GetSendMessageCooldown() const;  // seconds

  void AddOrUpdateMyAttributes(CloudAttributes attributes, Callback callback);
  engine::Task<bool> AddOrUpdateMyAttributesAsync(CloudAttributes attributes);
  double GetAddOrUpdateMyAttributesCooldown() const;  // seconds

 private:
  friend class LobbiesService;

  struct Push;
  struct PushRoute;

  void ThrowIfDisposed() const;
  engine::Task<bool> Leave(std::string name);
  engine::Task<bool> Send(std::string name, std::vector<std::string> messages,
                          MessageTargets targets);
  engine::Task<bool> SetMyAttributes(std::string name, CloudAttributes attributes);
  void Replace(const LobbyData& lobby);
  void DisposeUnlessListed();

  void Listen(bool isListening);
  void Hear(const PushRoute& route, const std::string& body);
  void WhenMessages(const Push& push);
  void WhenPlayerJoined(const Push& push);
  void WhenPlayerLeft(const Push& push);
  void WhenPlayerAttributesChanged(const Push& push);
  void WhenOwnerChanged(const Push& push);
  void WhenLobbyAttributesChanged(const Push& push);

  const std::weak_ptr<LobbiesService> service_;
  const std::shared_ptr<LobbyData> lobby_;
  const std::shared_ptr<cloud::AuthClient> auth_;
  const std::string myId_;
  LobbyPlayer lastOwner_;
  bool isDisposed_ = false;
};

}  // namespace quellin::periphery::lobbies
