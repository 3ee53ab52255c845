/*
 * Keeps one player's record of a lobby in step with the cloud. A push comes in through a PushRoute
 * to Hear, which reads it, drops what belongs to another lobby and calls the handler; that changes
 * the record first and raises the signals afterwards. Requests go out by LobbyRequest and the
 * AuthClient, and what they set is merged into the records only once the cloud has agreed.
 * Whichever way a session ends, it ends in Dispose, which unhooks the routes before it tells the
 * listeners.
 */
#include "quellin/periphery/lobbies/LobbySession.h"

#include <algorithm>

#include "quellin/cloud/ReadAnswer.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/Tell.h"
#include "quellin/periphery/lobbies/LobbiesService.h"
#include "quellin/periphery/lobbies/LobbyRequest.h"

namespace quellin::periphery::lobbies {

using cloud::Report;
using engine::Task;

namespace {

cloud::RequestException Disposed() {
  return {0, "LobbySession has been disposed. This session is no longer usable."};
}

}  // namespace

/// What the cloud says of a lobby. Each kind of push has some of these.
struct LobbySession::Push {
  std::string lobbyId;
  std::string playerId;
  LobbyPlayer player;
  std::string reason;
  CloudAttributes attributes;
  int time = 0;
  std::vector<std::string> messages;

  // Only the names that the JSON spells differently are mapped.
  static constexpr engine::JsonName jsonNames[] = {{"lobbyId", "lobby_id"},
                                                   {"playerId", "player_id"}};
  BOOST_DESCRIBE_CLASS(Push, (), (lobbyId, playerId, player, reason, attributes, time, messages),
                       (), ())
};

/// A session's listener to one kind of push.
struct LobbySession::PushRoute {
  // A bare pointer, so the routes have to be removed before the session is gone; the destructor
  // sees to that when nobody has called Dispose.
  LobbySession* session;
  std::string_view path;
  std::string_view name;  // for the log
  void (LobbySession::*handler)(const Push&);

  void operator()(const std::string& body) const { session->Hear(*this, body); }
  // Listen builds its routes anew for removal, so they must compare equal to those it added.
  bool operator==(const PushRoute&) const = default;
};

LobbySession::LobbySession(std::weak_ptr<LobbiesService> service, LobbyData lobby,
                           std::shared_ptr<cloud::AuthClient> auth)
    : service_(std::move(service)),
      lobby_(std::make_shared<LobbyData>(std::move(lobby))),
      auth_(std::move(auth)),
      myId_(auth_->GetPlayerAccountId().text) {
  // No shared_ptr owns the session yet. Dispose can still run, because weak_from_this gives an
  // empty pointer here where shared_from_this would throw.
  DisposeUnlessListed();
  if (isDisposed_) return;
  Listen(true);
  auth_->OnLogout.Add(this, &LobbySession::Dispose);
}

LobbySession::~LobbySession() {
  // A session that has ended goes quietly. Otherwise Dispose comes first, because the routes and
  // OnLogout still point at this object.
  if (isDisposed_) return;
  Dispose();
  Log::GetLogger<LobbySession>().Warning(
      log::Warning::RuntimeCloudGameServicesResourceLeak,
      TextOf("Finalizer ~LobbySession executed without Dispose having been called. This is a "
             "potential resource leak.\nInitialization Context: ",
             *this, "\nInitialization Stack Trace: <Stack trace available only in debug mode>"));
}

void LobbySession::Dispose() {
  // The flag is set before anything else, so a listener that calls Dispose again from
  // OnLobbyDisposed returns at once and the signal is raised only once.
  if (std::exchange(isDisposed_, true)) return;
  const auto self = weak_from_this().lock();  // a listener may let go of it
  Listen(false);
  auth_->OnLogout.Remove(this, &LobbySession::Dispose);
  cloud::Tell(OnLobbyDisposed, std::ref(*this));
}

std::optional<LobbyPlayer> LobbySession::MyPlayer() const {
  const auto* me = lobby_->FindPlayer(myId_);
  return me ? std::optional(*me) : std::nullopt;
}

LobbyPlayer LobbySession::OwnerPlayer() const {
  const auto* owner = lobby_->FindPlayer(lobby_->ownerId);
  // When the owner leaves, the push about that comes before the one that names the new owner. In
  // between, ownerId still names somebody who is no longer in the list, and lastOwner_ fills the
  // gap.
  return owner ? *owner : lastOwner_;
}

std::optional<LobbyOwnerSession> LobbySession::LobbyOwnerActions() const {
  // Both checks count: a player who was thrown out is off the list, but ownerId may still be his.
  if (lobby_->ownerId != myId_ || !lobby_->FindPlayer(myId_)) return std::nullopt;
  return LobbyOwnerSession(lobby_, auth_, service_);
}

std::string LobbySession::ToString() const {
  return TextOf("LobbySession(\"", lobby_->name, "\", ", lobby_->id, ")");
}

// A new signal has to be added here as well, or a session whose only listener is on that signal
// counts as having none.
bool LobbySession::HasListeners() const {
  return OnMessageReceived.HasListeners() || OnPlayerJoined.HasListeners() ||
         OnPlayerLeft.HasListeners() || OnLobbyOwnerChanged.HasListeners() ||
         OnPlayerAttributesChanged.HasListeners() || OnLobbyAttributesChanged.HasListeners() ||
         OnLobbyUpdated.HasListeners() || OnLobbyDisposed.HasListeners();
}

void LobbySession::RefreshLobby(std::function<void()> onFinished) {
  // The caller gets his call in any case: with the service gone, after a failure and after a
  // success. After a failure the record stays as it was, and onFinished is not told of it.
  const auto service = service_.lock();
  if (!service) return onFinished ? onFinished() : void();
  service->RefreshLobby(lobby_->id, [self = shared_from_this(), onFinished](const auto& response) {
    if (response.status == cloud::RequestStatus::Success) self->Replace(response.result);
    if (onFinished) onFinished();
  });
}

Task<> LobbySession::RefreshLobbyAsync() {
  const auto self = shared_from_this();
  const auto service = service_.lock();
  // Here, unlike in RefreshLobby, a failure reaches the caller as an exception.
  if (!service) throw Disposed();
  const auto lobby = co_await service->RefreshLobbyAsync(lobby_->id);
  Replace(lobby);
}

void LobbySession::LeaveLobby(Callback callback) {
  // Leave checks this too, but there the exception ends up in the task. Checked here, it is thrown
  // at the call itself, and the callback is never used.
  ThrowIfDisposed();
  Report(Leave("LobbySession.LeaveLobby"), std::move(callback));
}
Task<bool> LobbySession::LeaveLobbyAsync() {
  return Leave("LobbySession.LeaveLobbyAsync");
}

void LobbySession::SendMessage(std::vector<std::string> messages, Callback callback,
                               MessageTargets targets) {
  ThrowIfDisposed();
  Report(Send("LobbySession.SendMessage", std::move(messages), std::move(targets)),
         std::move(callback));
}
Task<bool> LobbySession::SendMessageAsync(std::vector<std::string> messages,
                                          MessageTargets targets) {
  return Send("LobbySession.SendMessageAsync", std::move(messages), std::move(targets));
}
double LobbySession::GetSendMessageCooldown() const {
  // Has to name the same method and path as Send does, or it tells the cooldown of another
  // request.
  return CooldownOf(*auth_, "POST", {lobby_->id, "messages"});
}

void LobbySession::AddOrUpdateMyAttributes(CloudAttributes attributes, Callback callback) {
  ThrowIfDisposed();
  Report(SetMyAttributes("LobbySession.AddOrUpdateMyAttributes", std::move(attributes)),
         std::move(callback));
}
Task<bool> LobbySession::AddOrUpdateMyAttributesAsync(CloudAttributes attributes) {
  return SetMyAttributes("LobbySession.AddOrUpdateMyAttributesAsync", std::move(attributes));
}
double LobbySession::GetAddOrUpdateMyAttributesCooldown() const {
  return CooldownOf(*auth_, "PATCH", {lobby_->id, "players", myId_, "attrs"});
}

void LobbySession::ThrowIfDisposed() const {
  if (isDisposed_) throw Disposed();
}

// Takes the name by value, as the coroutine can outlive the caller's text. It also holds the
// session, since ending it may take away the last other reference while Dispose has yet to run.
Task<bool> LobbySession::Leave(std::string name) {
  ThrowIfDisposed();
  const auto self = shared_from_this();
  const auto request = LobbyRequest(name, "DELETE", {lobby_->id, "players", myId_});
  try {
    co_await auth_->SendRequest(request);
  } catch (const cloud::RequestException& error) {
    // This refusal means that the player is no longer in the lobby, which is what he wanted, so
    // the session ends as after a success. With any other error it goes on, and he can try again.
    const bool isOutAlready = error.errorCode == cloud::ErrorCode::LobbyActionNotAllowed;
    if (!isOutAlready) throw;
  }
  // Refreshing can leave several sessions for one lobby, and all of them end. Dispose follows for
  // the case that the service is gone; a second call does nothing.
  if (const auto service = service_.lock()) service->EndSessions(lobby_->id);
  Dispose();
  co_return true;
}

Task<bool> LobbySession::Send(std::string name, std::vector<std::string> messages,
                              MessageTargets targets) {
  ThrowIfDisposed();
  const auto request =
      LobbyRequest(name, "POST", {lobby_->id, "messages"}, SendMessageRequest(messages, targets));
  // No member is used after this wait, so the session is not held as it is in Leave.
  co_await auth_->SendRequest(request);
  co_return true;
}

Task<bool> LobbySession::SetMyAttributes(std::string name, CloudAttributes attributes) {
  ThrowIfDisposed();
  const auto self = shared_from_this();
  const auto request = LobbyRequest(name, "PATCH", {lobby_->id, "players", myId_, "attrs"},
                                    SetAttributesRequest(attributes));
  co_await auth_->SendRequest(request);
  // Each record is searched for the player anew, since each has a list of its own. One that no
  // longer lists him is left alone.
  const auto take = [&](LobbyData& lobby) {
    if (auto* me = lobby.FindPlayer(myId_)) MergeAttributes(me->attributes, attributes);
  };
  const auto service = service_.lock();
  // Without the service, this session's own record is the only one within reach.
  service ? service->ForEachRecordOf(lobby_->id, take) : take(*lobby_);
  co_return true;
}

// Writes into the shared record instead of taking a new one, so that a LobbyOwnerSession handed
// out earlier sees the change. The owner is noted before that, while the old list is still there;
// a record of another lobby changes nothing.
void LobbySession::Replace(const LobbyData& lobby) {
  if (lobby.id != lobby_->id) return;
  lastOwner_ = OwnerPlayer();
  *lobby_ = lobby;
  DisposeUnlessListed();
}

void LobbySession::DisposeUnlessListed() {
  if (!lobby_->FindPlayer(myId_)) Dispose();
}

// One table serves for adding and removing, so the two cannot drift apart. A new kind of push
// needs a row here and a handler.
void LobbySession::Listen(bool isListening) {
  using Self = LobbySession;
  const PushRoute routes[] = {
      {this, "/lobbies/messages", "MessagesReceived", &Self::WhenMessages},
      {this, "/lobbies/player/join", "PlayerJoinedPayload", &Self::WhenPlayerJoined},
      {this, "/lobbies/player/leave", "PlayerLeftPayload", &Self::WhenPlayerLeft},
      {this, "/lobbies/players/attrs", "PlayerAttributesChangedPayload",
       &Self::WhenPlayerAttributesChanged},
      {this, "/lobbies/owner", "OwnerChangedPayload", &Self::WhenOwnerChanged},
      {this, "/lobbies/attrs", "LobbyAttributesChangedPayload", &Self::WhenLobbyAttributesChanged},
  };
  for (const auto& route : routes) {
    auto& pushes = auth_->GetRequestFactory().Pushes(std::string(route.path));
    isListening ? pushes.Add(route) : pushes.Remove(route);
  }
}

void LobbySession::Hear(const PushRoute& route, const std::string& body) {
  const auto self = weak_from_this().lock();  // a listener may let go of it
  const auto push = cloud::ReadPush<Push>(route.name, body);
  // The player may be in several lobbies, and the pushes for all of them come by the same paths;
  // the id tells them apart. A body that could not be read gives no push.
  if (push && push->lobbyId == lobby_->id) (this->*route.handler)(*push);
}

void LobbySession::WhenMessages(const Push& push) {
  OnMessageReceived.Raise(*this, {push.lobbyId, push.playerId, push.time, push.messages});
}

void LobbySession::WhenPlayerJoined(const Push& push) {
  // The push may name somebody whom the record has already, such as the player himself. He is not
  // added twice, but the listeners are told all the same.
  if (!lobby_->FindPlayer(push.player.id)) lobby_->players->push_back(push.player);
  OnPlayerJoined.Raise(*this, push.player);
  OnLobbyUpdated.Raise(*this);
}

void LobbySession::WhenPlayerLeft(const Push& push) {
  const auto* listed = lobby_->FindPlayer(push.playerId);
  if (!listed) return;
  // Erasing makes the pointer invalid, so the player is copied first. The owner is noted before it
  // too, as he may be the one who leaves.
  const LobbyPlayer player = *listed;
  lastOwner_ = OwnerPlayer();
  std::erase(*lobby_->players, player);
  // If the player himself is out, the session ends before its listeners hear why: "disposed" comes
  // first, then the leaving.
  DisposeUnlessListed();
  OnPlayerLeft.Raise(*this, player, push.reason);
  OnLobbyUpdated.Raise(*this);
}

// Listeners get copies: one that refreshes the lobby may replace the record under the next one.
void LobbySession::WhenPlayerAttributesChanged(const Push& push) {
  auto* listed = lobby_->FindPlayer(push.playerId);
  if (!listed) return;
  // The push has only what was set: {"level": 1} with {"level": 2, "team": "red"} gives two
  // attributes, and listeners get both.
  MergeAttributes(listed->attributes, push.attributes);
  const LobbyPlayer player = *listed;
  OnPlayerAttributesChanged.Raise(*this, player, player.attributes);
  OnLobbyUpdated.Raise(*this);
}

void LobbySession::WhenOwnerChanged(const Push& push) {
  // An owner who is not listed is ignored, so OwnerPlayer below finds the new one and does not
  // fall back on the last.
  if (!lobby_->FindPlayer(push.playerId)) return;
  lobby_->ownerId = push.playerId;
  OnLobbyOwnerChanged.Raise(*this, OwnerPlayer());
  OnLobbyUpdated.Raise(*this);
}

void LobbySession::WhenLobbyAttributesChanged(const Push& push) {
  MergeAttributes(lobby_->attributes, push.attributes);
  OnLobbyAttributesChanged.Raise(*this, CloudAttributes(lobby_->attributes));
  OnLobbyUpdated.Raise(*this);
}

}  // namespace quellin::periphery::lobbies
