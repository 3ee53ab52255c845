#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "quellin/cloud/CloudFeature.h"
#include "quellin/periphery/lobbies/LobbySession.h"

namespace quellin::periphery::lobbies {

/// Makes, finds and joins lobbies, and keeps a session for each that the player belongs to:
/// `services->Get<LobbiesService>()`, or CloudService::Alone() where there are no services. Main
/// thread only.
///
/// A task waits until the throttle lets it pass, and can be cancelled meanwhile. A call with a
/// callback goes out at once, or is refused.
///
/// Each answer about a lobby of his makes a new session. The earlier one goes on for as long as
/// somebody holds it or listens to it.
class LobbiesService : public cloud::CloudFeature,
                       public std::enable_shared_from_this<LobbiesService> {
 public:
  using Lobbies = std::vector<LobbyData>;
  using Texts = std::vector<std::string>;
  template <class T>
  using Callback = cloud::RequestCallback<T>;

  explicit LobbiesService(std::shared_ptr<cloud::AuthClient> auth);
  ~LobbiesService() override;

  /// Joins one that fits, or else makes one.
  void FindOrCreateLobby(const FindLobbyOptions& find, const CreateLobbyOptions& create,
                         Callback<LobbySession::Ptr> callback);
  engine::Task<LobbySession::Ptr> FindOrCreateLobbyAsync(const FindLobbyOptions& find,
                                                         const CreateLobbyOptions& create,
                                                         engine::CancelToken cancel = {});
  double GetFindOrCreateLobbyCooldown() const;  // seconds

  void CreateLobby(const CreateLobbyOptions& options, Callback<LobbySession::Ptr> callback);
  engine::Task<LobbySession::Ptr> CreateLobbyAsync(const CreateLobbyOptions& options,
                                                   engine::CancelToken cancel = {});
  double GetCreateLobbyCooldown() const;  // seconds

  /// Who asks while such a search is on its way gets that one's answer, whatever he looks for.
  void FindLobbies(Callback<Lobbies> callback, const FindLobbyOptions& options = {});
  engine::Task<Lobbies> FindLobbiesAsync(FindLobbyOptions options = {},
                                         engine::CancelToken cancel = {});
  double GetFindLobbiesCooldown() const;  // seconds

  /// The secret is the lobby's password.
  void JoinLobby(const LobbyData& lobby, Callback<LobbySession::Ptr> callback,
                 const NullableList<CloudAttribute>& playerAttributes = {},
                 const NullableText& secret = {});
  engine::Task<LobbySession::Ptr> JoinLobbyAsync(
      const LobbyData& lobby, const NullableList<CloudAttribute>& playerAttributes = {},
      const NullableText& secret = {}, engine::CancelToken cancel = {});

  /// These also learn whether the player belongs to the lobby.
  void RefreshLobby(const std::string& lobbyId, Callback<LobbyData> callback);
  engine::Task<LobbyData> RefreshLobbyAsync(const std::string& lobbyId,
                                            engine::CancelToken cancel = {});
  engine::Task<Lobbies> RefreshLobbiesAsync(Texts lobbyIds, engine::CancelToken cancel = {});

  void FetchLobbyStats(Callback<LobbyStats> callback, const NullableList<std::string>& tags = {},
                       const NullableList<std::string>& regions = {});
  engine::Task<LobbyStats> FetchLobbyStatsAsync(const NullableList<std::string>& tags = {},
                                                const NullableList<std::string>& regions = {},
                                                engine::CancelToken cancel = {});

  /// The lobbies that the player belongs to, as far as is known: the login names them.
  Texts GetLobbySessionIds();
  /// The sessions that have been made for them so far.
  std::vector<LobbySession::Ptr> GetLobbySessions();
  /// These ask the cloud about lobbies without a session. None where he does not belong.
  engine::Task<std::vector<LobbySession::Ptr>> GetLobbySessionsAsync(
      engine::CancelToken cancel = {});
  engine::Task<LobbySession::Ptr> GetActiveLobbySessionForLobbyId(std::string lobbyId,
                                                                  engine::CancelToken cancel = {});

  /// The game of a lobby with this id has begun in a room.
  Signal<const std::string&, const cloud::RoomData&> OnPlaySessionStarted;
  /// Raised in its place when nobody listens to it. Bridges join the room then.
  Signal<const cloud::RoomData&> OnPlaySessionStartedInternal;

 private:
  friend class LobbySession;
  friend class LobbyOwnerSession;

  /// None to send at once; else what can cancel the wait for the throttle.
  using Patience = std::optional<engine::CancelToken>;

  void WhenLoggedIn(const cloud::LoginResponse& response) override;
  void WhenLoggedOut() override { sessions_.clear(); }
  void WhenDisposed() override;
  void WhenPlayStarted(const std::string& body);

  engine::Task<std::string> Send(cloud::Request request, Patience patience);
  engine::Task<LobbySession::Ptr> Enter(cloud::Request request, Patience patience);
  engine::Task<Lobbies> Search(std::string name, FindLobbyOptions options, Patience patience);
  engine::Task<LobbyData> Refresh(cloud::Request request, Patience patience);
  engine::Task<LobbyStats> FetchStats(std::string body, Patience patience);

  void AddTokenToRoom(LobbyData& lobby) const;
  void TakeRefreshed(const std::string& requestName, LobbyData& lobby);
  LobbySession::Ptr AddOrUpdateSession(const LobbyData& lobby);
  void Remember(const std::string& lobbyId, bool isIn) const;
  LobbySession::Ptr LiveSession(const std::string& lobbyId) const;
  // All sessions of one lobby: each refresh has made another.
  void EndSessions(std::string lobbyId);
  void ForEachRecordOf(const std::string& lobbyId, const std::function<void(LobbyData&)>& call);
  void DropEndedSessions();
  void DropForgottenSessions();

  const std::shared_ptr<cloud::AuthClient> auth_;
  std::map<std::string, LobbySession::Ptr> sessions_;  // by lobby; none where none is made yet
  std::vector<LobbySession::Ptr> made_;                // those, and earlier ones that go on
  engine::Task<Lobbies> search_;                       // the last one for a callback
};

}  // namespace quellin::periphery::lobbies
