/*
 * Sends the lobby requests of one login to the cloud and keeps a session for each lobby the player
 * is in. Public methods build a request and pass it to Enter, Search, Refresh or FetchStats, which
 * go through Send and read the answer. The callback forms send at once, while the Async forms wait
 * for the cooldown and can be cancelled. Two records are kept: sessions_ maps each lobby id to its
 * newest session, or to null when only the id is known, and made_ holds every session made until
 * it is disposed.
 */
#include "quellin/periphery/lobbies/LobbiesService.h"

#include "engine/text/Encoding.h"
#include "engine/text/Texts.h"
#include "quellin/cloud/ReadAnswer.h"
#include "quellin/periphery/lobbies/LobbyRequest.h"

namespace quellin::periphery::lobbies {
namespace {

using cloud::ReadAnswer;
using cloud::Report;
using engine::CancelToken;
using engine::Task;

constexpr auto kPlayPush = "/lobbies/play";

struct LobbiesData {
  std::vector<LobbyData> lobbies;
};
BOOST_DESCRIBE_STRUCT(LobbiesData, (), (lobbies))

struct PlayCallbackResponse {
  std::string lobbyId;
  cloud::RoomData room;
  static constexpr engine::JsonName jsonNames[] = {{"lobbyId", "lobby_id"}};
};
BOOST_DESCRIBE_STRUCT(PlayCallbackResponse, (), (lobbyId, room))

void ExpectPlayers(const std::string& requestName, const LobbyData& lobby) {
  // An empty list of players passes, and only a missing one is refused. TakeRefreshed could not
  // tell otherwise whether the player is still in the lobby.
  if (lobby.players) return;
  cloud::RefuseAnswer(requestName, std::runtime_error("there are no players in it"));
}

}  // namespace

LobbiesService::LobbiesService(std::shared_ptr<cloud::AuthClient> auth) : auth_(std::move(auth)) {
  // Registers a plain pointer to this object, so WhenDisposed has to remove it before the object
  // is gone.
  auth_->GetRequestFactory().Pushes(kPlayPush).Add(this, &LobbiesService::WhenPlayStarted);
}

LobbiesService::~LobbiesService() {
  // May follow an earlier call of WhenDisposed, in which case made_ is empty and no session is
  // disposed twice here.
  LobbiesService::WhenDisposed();
}

void LobbiesService::FindOrCreateLobby(const FindLobbyOptions& find,
                                       const CreateLobbyOptions& create,
                                       Callback<LobbySession::Ptr> callback) {
  // The options are turned into the body before anything is awaited, so the caller need not keep
  // them alive.
  const auto body = FindLobbyRequest(find, create);
  // Without a token Send does not wait for the cooldown.
  Report(Enter(LobbyRequest("FindOrCreateLobby", "POST", {"match"}, body), std::nullopt),
         std::move(callback));
}
Task<LobbySession::Ptr> LobbiesService::FindOrCreateLobbyAsync(const FindLobbyOptions& find,
                                                               const CreateLobbyOptions& create,
                                                               CancelToken cancel) {
  const auto body = FindLobbyRequest(find, create);
  return Enter(LobbyRequest("FindOrCreateLobbyAsync", "POST", {"match"}, body), cancel);
}
double LobbiesService::GetFindOrCreateLobbyCooldown() const {
  // Method and path have to match those of the request above, or the cooldown of another endpoint
  // is reported.
  return CooldownOf(*auth_, "POST", {"match"});
}

void LobbiesService::CreateLobby(const CreateLobbyOptions& options,
                                 Callback<LobbySession::Ptr> callback) {
  const auto body = LobbyCreationRequest(options);
  Report(Enter(LobbyRequest("CreateLobby", "POST", {}, body), std::nullopt), std::move(callback));
}
Task<LobbySession::Ptr> LobbiesService::CreateLobbyAsync(const CreateLobbyOptions& options,
                                                         CancelToken cancel) {
  return Enter(LobbyRequest("CreateLobbyAsync", "POST", {}, LobbyCreationRequest(options)), cancel);
}
double LobbiesService::GetCreateLobbyCooldown() const {
  return CooldownOf(*auth_, "POST", {});
}

void LobbiesService::FindLobbies(Callback<Lobbies> callback, const FindLobbyOptions& options) {
  // While a search is running, further calls start none of their own. Their callbacks get its
  // result, whatever options they came with.
  if (!search_ || search_.IsDone()) search_ = Search("FindLobbies", options, std::nullopt);
  Report(search_, std::move(callback));
}
Task<LobbiesService::Lobbies> LobbiesService::FindLobbiesAsync(FindLobbyOptions options,
                                                               CancelToken cancel) {
  return Search("FindLobbiesAsync", std::move(options), cancel);
}
double LobbiesService::GetFindLobbiesCooldown() const {
  return CooldownOf(*auth_, "POST", {"search"});
}

void LobbiesService::JoinLobby(const LobbyData& lobby, Callback<LobbySession::Ptr> callback,
                               const NullableList<CloudAttribute>& playerAttributes,
                               const NullableText& secret) {
  const auto body = JoinLobbyRequest(playerAttributes, secret);
  // Only the id of the lobby is used, so an outdated record will do for joining.
  Report(Enter(LobbyRequest("JoinLobby", "POST", {lobby.id, "players"}, body), std::nullopt),
         std::move(callback));
}
Task<LobbySession::Ptr> LobbiesService::JoinLobbyAsync(
    const LobbyData& lobby, const NullableList<CloudAttribute>& playerAttributes,
    const NullableText& secret, CancelToken cancel) {
  const auto body = JoinLobbyRequest(playerAttributes, secret);
  return Enter(LobbyRequest("JoinLobbyAsync", "POST", {lobby.id, "players"}, body), cancel);
}

void LobbiesService::RefreshLobby(const std::string& lobbyId, Callback<LobbyData> callback) {
  Report(Refresh(LobbyRequest("RefreshLobby", "GET", {lobbyId}), std::nullopt),
         std::move(callback));
}
Task<LobbyData> LobbiesService::RefreshLobbyAsync(const std::string& lobbyId, CancelToken cancel) {
  return Refresh(LobbyRequest("RefreshLobbyAsync", "GET", {lobbyId}), cancel);
}

Task<LobbiesService::Lobbies> LobbiesService::RefreshLobbiesAsync(Texts lobbyIds,
                                                                  CancelToken cancel) {
  // Keeps the service alive until the answer has been dealt with, even if the caller lets go of it
  // meanwhile.
  const auto self = shared_from_this();
  // Encoded one by one before the joining, so the commas between the ids stay separators: a and b
  // give "?ids=a,b".
  for (auto& id : lobbyIds) id = engine::PercentEncode(id);
  auto request = LobbyRequest("RefreshLobbyAsync", "GET", {});
  request.pathParams = "?ids=" + engine::Join(lobbyIds, ",");
  const Patience patience = cancel;
  const auto answer = co_await Send(request, patience);
  Lobbies lobbies;
  try {
    lobbies = ReadAnswer<LobbiesData>("RefreshLobbiesAsync", answer).lobbies;
  } catch (const std::exception& problem) {
    cloud::RefuseAnswer(request.name, problem);
  }
  // Goes by reference, so the lobbies returned carry the room token too.
  for (auto& lobby : lobbies) TakeRefreshed(request.name, lobby);
  co_return lobbies;
}

void LobbiesService::FetchLobbyStats(Callback<LobbyStats> callback,
                                     const NullableList<std::string>& tags,
                                     const NullableList<std::string>& regions) {
  Report(FetchStats(StatsRequest(tags, regions), std::nullopt), std::move(callback));
}
Task<LobbyStats> LobbiesService::FetchLobbyStatsAsync(const NullableList<std::string>& tags,
                                                      const NullableList<std::string>& regions,
                                                      CancelToken cancel) {
  return FetchStats(StatsRequest(tags, regions), cancel);
}

LobbiesService::Texts LobbiesService::GetLobbySessionIds() {
  DropEndedSessions();
  Texts ids;
  // Includes ids whose session is still null, such as those from the login.
  for (const auto& [id, session] : sessions_) ids.push_back(id);
  return ids;
}

std::vector<LobbySession::Ptr> LobbiesService::GetLobbySessions() {
  DropEndedSessions();
  std::vector<LobbySession::Ptr> live;
  for (const auto& [id, session] : sessions_) {
    // Leaves out lobbies of which only the id is known. GetLobbySessionsAsync fetches those first.
    if (session) live.push_back(session);
  }
  return live;
}

Task<std::vector<LobbySession::Ptr>> LobbiesService::GetLobbySessionsAsync(CancelToken cancel) {
  const auto self = shared_from_this();
  auto missing = GetLobbySessionIds();
  // If the login named x and y and only x has a session, y alone is asked for.
  std::erase_if(missing, [this](const std::string& id) { return LiveSession(id) != nullptr; });
  if (!missing.empty()) co_await RefreshLobbiesAsync(missing, cancel);
  // Reads the map anew, as the refresh has put in sessions for lobbies the player is in and
  // removed the ids of those he has left.
  co_return GetLobbySessions();
}

Task<LobbySession::Ptr> LobbiesService::GetActiveLobbySessionForLobbyId(std::string lobbyId,
                                                                        CancelToken cancel) {
  const auto self = shared_from_this();
  if (!LiveSession(lobbyId)) co_await RefreshLobbyAsync(lobbyId, cancel);
  // Null when the refresh has shown that the player is not in this lobby.
  co_return LiveSession(lobbyId);
}

void LobbiesService::WhenLoggedIn(const cloud::LoginResponse& response) {
  sessions_.clear();
  // The login names only ids. Null marks a lobby whose data has yet to be fetched.
  for (const auto& id : response.lobbyIds) sessions_[id] = nullptr;
}

void LobbiesService::WhenDisposed() {
  auth_->GetRequestFactory().Pushes(kPlayPush).Remove(this, &LobbiesService::WhenPlayStarted);
  sessions_.clear();
  // The list is emptied before the first Dispose, so whatever that sets off does not meet a list
  // that is being walked.
  for (const auto& session : std::exchange(made_, {})) session->Dispose();
}

void LobbiesService::WhenPlayStarted(const std::string& body) {
  auto push = cloud::ReadPush<PlayCallbackResponse>("PlayCallbackResponse", body);
  // A push that cannot be read is dropped, and no listener hears of it.
  if (!push) return;
  // The token comes from the current login and has to be in place before the room is handed to
  // listeners.
  push->room.authToken = auth_->GetSessionToken().text;
  // Only one of the two signals is raised: a listener to the public one takes over from the
  // internal one.
  if (OnPlaySessionStarted.HasListeners()) {
    OnPlaySessionStarted.Raise(push->lobbyId, push->room);
  } else {
    OnPlaySessionStartedInternal.Raise(push->room);
  }
}

Task<std::string> LobbiesService::Send(cloud::Request request, Patience patience) {
  // This copy keeps the client alive across the awaits. Search and FetchStats do not hold on to
  // the service, so nothing after the first await here may use a member.
  const auto auth = auth_;
  auto& factory = auth->GetRequestFactory();
  const auto path = request.Path();
  if (patience) co_await factory.WaitForCooldown(path, request.method, *patience);
  // Changes only the copy that is sent. The callers go on with the short name when they read the
  // answer.
  request.name = "LobbiesService." + request.name;
  co_return co_await auth->SendRequest(request);
}

Task<LobbySession::Ptr> LobbiesService::Enter(cloud::Request request, Patience patience) {
  const auto self = shared_from_this();
  const auto answer = co_await Send(request, patience);
  auto lobby = ReadAnswer<LobbyData>(request.name, answer);
  // The check and the token come before the session is made, so a refused answer leaves no session
  // behind and the session gets its lobby with the token.
  ExpectPlayers(request.name, lobby);
  AddTokenToRoom(lobby);
  co_return AddOrUpdateSession(lobby);
}

Task<LobbiesService::Lobbies> LobbiesService::Search(std::string name, FindLobbyOptions options,
                                                     Patience patience) {
  auto request = LobbyRequest(name, "POST", {"search"}, FetchLobbiesRequest(options));
  request.canRepeat = true;
  // The steps after this use only locals, so the search needs no hold on the service.
  const auto answer = co_await Send(request, patience);
  // Catches a cancellation that came while the answer was on its way. The callback form has no
  // token to ask.
  if (patience) patience->ThrowIfCancelled();
  // An answer with nothing in it means that no lobby was found, and is not read as JSON.
  if (cloud::IsNothing(answer)) co_return Lobbies();
  co_return ReadAnswer<Lobbies>(name, answer);
}

Task<LobbyData> LobbiesService::Refresh(cloud::Request request, Patience patience) {
  const auto self = shared_from_this();
  const auto answer = co_await Send(request, patience);
  auto lobby = ReadAnswer<LobbyData>(request.name, answer);
  TakeRefreshed(request.name, lobby);
  co_return lobby;
}

Task<LobbyStats> LobbiesService::FetchStats(std::string body, Patience patience) {
  const auto request = LobbyRequest("FetchLobbyStats", "POST", {"stats"}, std::move(body));
  const auto answer = co_await Send(request, patience);
  co_return ReadAnswer<LobbyStats>(request.name, answer);
}

void LobbiesService::AddTokenToRoom(LobbyData& lobby) const {
  // A lobby without a room has nothing to put the token on and stays as it is.
  if (lobby.roomData) lobby.roomData->authToken = auth_->GetSessionToken().text;
}

void LobbiesService::TakeRefreshed(const std::string& requestName, LobbyData& lobby) {
  ExpectPlayers(requestName, lobby);
  AddTokenToRoom(lobby);
  // The list of players decides: with the own account in it the lobby gets a new session,
  // otherwise its id is forgotten here and in the account.
  if (lobby.FindPlayer(auth_->GetPlayerAccountId().text)) {
    AddOrUpdateSession(lobby);
  } else {
    sessions_.erase(lobby.id);
    Remember(lobby.id, false);
  }
}

/// For other logins to the account.
void LobbiesService::Remember(const std::string& lobbyId, bool isIn) const {
  // Does nothing when there is no account at hand.
  if (const auto account = auth_->GetPlayerAccount()) account->NoteLobby(lobbyId, isIn);
}

LobbySession::Ptr LobbiesService::AddOrUpdateSession(const LobbyData& lobby) {
  // Makes a new session even if the lobby has one. It gets only a weak pointer to the service, so
  // sessions do not keep the service alive.
  const auto session = std::make_shared<LobbySession>(weak_from_this(), lobby, auth_);
  sessions_[lobby.id] = session;
  Remember(lobby.id, true);
  made_.push_back(session);
  // The new session has three owners by now, the local pointer, the map and made_, so it survives
  // this. One it has just replaced goes if only made_ still holds it and nobody listens.
  DropForgottenSessions();
  return session;
}

LobbySession::Ptr LobbiesService::LiveSession(const std::string& lobbyId) const {
  const auto found = sessions_.find(lobbyId);
  // An unknown id, one without a session yet and a disposed session all count as not live.
  if (found == sessions_.end() || !found->second || found->second->IsDisposed()) return nullptr;
  return found->second;
}

// Takes the id by value, since a reference to the map's own key would dangle after the erase.
void LobbiesService::EndSessions(std::string lobbyId) {
  sessions_.erase(lobbyId);
  Remember(lobbyId, false);
  // Walks a copy that shares ownership, so the list may change during Dispose. Older sessions of
  // the lobby end as well, not just the one in the map.
  for (const auto& session : std::vector(made_)) {
    if (session->GetLobbyData().id == lobbyId) session->Dispose();
  }
}

void LobbiesService::ForEachRecordOf(const std::string& lobbyId,
                                     const std::function<void(LobbyData&)>& call) {
  // Reaches each session made for the lobby, so those a caller got earlier see the change too. The
  // callback must not add or remove sessions, as made_ itself is being walked.
  for (const auto& session : made_) {
    if (session->lobby_->id == lobbyId) call(*session->lobby_);
  }
}

void LobbiesService::DropEndedSessions() {
  std::erase_if(sessions_, [this](const auto& entry) {
    // A null entry has not ended but merely not been fetched, so it stays.
    const bool hasEnded = entry.second && entry.second->IsDisposed();
    if (hasEnded) Remember(entry.first, false);
    return hasEnded;
  });
}

/// Else each refresh would leave one more session behind that reads every push.
void LobbiesService::DropForgottenSessions() {
  for (const auto& session : made_) {
    // A count of 1 means that only made_ holds the session. One with listeners is kept all the
    // same, since somebody still waits for its events.
    if (session.use_count() == 1 && !session->HasListeners()) session->Dispose();
  }
  // Erased in a second pass, so the loop above walks an unchanged list. This also removes sessions
  // that were disposed elsewhere.
  std::erase_if(made_, [](const auto& session) { return session->IsDisposed(); });
}

}  // namespace quellin::periphery::lobbies
