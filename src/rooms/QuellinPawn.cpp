/*
 * Keeps the name, mute state and moderator flag of a player's avatar, and carries out what
 * moderators ask. Kick and Mute run at the moderator's client, which first makes its own avatar
 * known if need be and then sends a command to the client with state authority over the target.
 * That client finds the sender's pawn through PawnOf, and MayBeDone lets the command through only
 * if this pawn is a moderator and the target is none. Copies of an avatar use NetworkMute just to
 * note in client_ who sent it.
 */
#include "rooms/QuellinPawn.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "rooms/PlainLine.h"

namespace zevrin::rooms {

using engine::Format, engine::LogInfo, engine::LogWarning;
using quellin::MessageTarget;
using quellin::bridge::QuellinBridge;
using quellin::sync::CommandsHandler, quellin::sync::QuellinSync;

namespace {

// In order: who somebody is must arrive before what he wants.
constexpr CommandsHandler::SendOptions kToPlayer{MessageTarget::StateAuthorityOnly,
                                                 quellin::ChannelID::Ordered};
constexpr CommandsHandler::SendOptions kToCopies{MessageTarget::Other, quellin::ChannelID::Ordered};

}  // namespace

// The order matters: Bridge() and InvokeMuteStateChanged() both go through sync_, so it is fetched
// before them. The last step tells listeners the mute state that holds at the start, without any
// change.
void QuellinPawn::WhenCreated() {
  LogInfo("[QuellinPawn] Awake " + Owner().name + " for player '" + playerName + "'", this);
  Owner().name = SanitizeName(playerName);
  sync_ = Owner().Get<QuellinSync>();
  if (auto* bridge = Bridge()) bridge->onDisconnected.Add(this, &QuellinPawn::OnDisconnected);
  InvokeMuteStateChanged(false, isMuted);
}

QuellinBridge* QuellinPawn::Bridge() const {
  return sync_ ? dynamic_cast<QuellinBridge*>(sync_->QuellinBridge()) : nullptr;
}

void QuellinPawn::OnDisconnected(engine::Ref<QuellinBridge>,
                                 quellin::ConnectionCloseReason reason) {
  LogInfo(Format("[QuellinPawn] OnDisconnected: {0}, reason: '{1}'", playerName, reason), this);
}

std::string QuellinPawn::SanitizeName(const std::string& name) {
  return engine::Replace(name, "/", " ");
}

void QuellinPawn::SetPlayerName(const std::string& name) {
  if (!sync().HasStateAuthority()) {
    LogWarning("[QuellinPawn] Only the owner of the pawn can change the player name", this);
    return;
  }
  // Takes the same way as a name that arrives, so that here too the name is cut, the object
  // renamed and OnNameChanged raised.
  OnNameValueSynced("", name);
}

void QuellinPawn::SetModeratorRights(bool hasRights) {
  if (!sync().HasStateAuthority()) {
    LogWarning("[QuellinPawn] Only the owner of the pawn can SetModeratorRights", this);
    return;
  }
  LogInfo(Format("[QuellinPawn] Setting Moderator Rights: {0} for {1}", hasRights, playerName),
          this);
  isModerator = hasRights;
}

void QuellinPawn::OnNameValueSynced(const std::string&, const std::string& newName) {
  playerName = PlainLine(newName, kLongestName);
  // The object's name loses its slashes, playerName keeps them: "Ann/Bo" gives an object "Ann Bo",
  // while listeners get "Ann/Bo".
  Owner().name = SanitizeName(playerName);
  OnNameChanged.Raise(playerName);
}

void QuellinPawn::InvokeMuteStateChanged(bool, bool value) {
  // At the player's own client both events are raised, this one first; at copies only the second.
  if (sync().HasStateAuthority()) OnMuteStateChangedAuthority.Raise(value);
  OnMuteStateChangeAll.Raise(value);
}

// What moderators do.

void QuellinPawn::Kick() {
  if (sync().HasStateAuthority()) return LogInfo("Can't kick yourself", this);
  LogInfo("[QuellinPawn] Sending Kick to " + playerName, this);
  // Must come before the command: the receiver looks for the pawn of the sending client, and
  // ignores the command if it finds none.
  MakeModeratorKnown();
  sync().commands.SendCommand(&QuellinPawn::NetworkKick, kToPlayer);
}

void QuellinPawn::Mute(bool value) {
  if (sync().HasStateAuthority()) return LogInfo("[QuellinPawn] Can't mute yourself", this);
  LogInfo(Format("[QuellinPawn] Sending Mute: {0} to {1}", value, playerName), this);
  MakeModeratorKnown();
  sync().commands.SendCommand(&QuellinPawn::NetworkMute, kToPlayer, value);
}

/// Commands tell which client they come from, avatars only if they are the objects of connections.
/// Otherwise the local player's avatar first says who he is.
void QuellinPawn::MakeModeratorKnown() const {
  const auto* mine = FindPawn([](const auto& pawn) { return pawn.sync().HasStateAuthority(); });
  if (mine && !mine->IsOfConnection()) mine->SayThisIsMe();
}

/// No command is made for this. To copies NetworkMute says nothing new, but it names its sender.
void QuellinPawn::SayThisIsMe() const {
  sync().commands.SendCommand(&QuellinPawn::NetworkMute, kToCopies, isMuted);
}

// Walks through the networked entities until one fits, passing over those without a sync or
// without a pawn on the same object. Gives null if there is no bridge or nothing fits.
QuellinPawn* QuellinPawn::FindPawn(const std::function<bool(const QuellinPawn&)>& isMeant) const {
  const auto* bridge = Bridge();
  if (!bridge) return nullptr;
  for (const auto& [entity, state] : bridge->entitiesManager()->NetworkEntities()) {
    auto* pawn = state->sync ? state->sync->Owner().Get<QuellinPawn>() : nullptr;
    if (pawn && isMeant(*pawn)) return pawn;
  }
  return nullptr;
}

bool QuellinPawn::IsOfConnection() const {
  const auto& state = sync().EntityState();
  return state && Bridge()->ClientConnections()->Get(state->entityID);
}

/// The server's word counts before that of a client.
const QuellinPawn* QuellinPawn::PawnOf(quellin::ClientID client) const {
  const auto connection = Bridge() ? Bridge()->ClientConnections()->Get(client) : nullptr;
  // A connection without an object, or whose object bears no pawn, is no answer yet: then the
  // search below goes by what avatars have said.
  if (connection && connection->sync) {
    if (const auto* pawn = connection->sync->Owner().Get<QuellinPawn>()) return pawn;
  }
  // Pawns that are objects of connections are left out: for them the connection decides, whatever
  // client_ holds.
  return FindPawn(
      [&](const auto& pawn) { return pawn.client_ == client && !pawn.IsOfConnection(); });
}

/// Others can send what they like: only a moderator's word counts.
bool QuellinPawn::MayBeDone(const std::string& command) const {
  const auto& meta = CommandsHandler::TryGetCurrentCommandMeta();
  // The flag is read from this client's own copy of the sender's pawn, not from the command.
  // Without meta, or without a pawn for the sender, the command is refused.
  const auto* sender = meta ? PawnOf(meta->sender) : nullptr;
  if (!sender || !sender->isModerator) {
    LogWarning("[QuellinPawn] Ignored " + command + " from somebody who is no moderator", this);
    return false;
  }
  // From here on isModerator is that of the pawn the command is aimed at, no longer the sender's.
  if (isModerator) {
    const std::string done = command == "NetworkKick" ? "kicked" : "muted";
    LogWarning("[QuellinPawn] Received " + command + ". Moderator can't be " + done, this);
  }
  return !isModerator;
}

void QuellinPawn::NetworkKick() {
  if (!sync().HasStateAuthority() || !MayBeDone("NetworkKick")) return;
  LogInfo("[QuellinPawn] Received NetworkKick for " + Describe(), this);
  // A bridge exists here: MayBeDone is true only if PawnOf has found a pawn, which it cannot
  // without one. Listeners of OnRemoved are called after Disconnect().
  Bridge()->Disconnect();
  OnRemoved.Raise();
}

/// What a copy is told before it was made arrives before WhenCreated.
void QuellinPawn::NetworkMute(bool value) {
  // Without sync_ authority can't be asked for, so an early call is treated as one to a copy. The
  // value is dropped, and only the sender is kept, for PawnOf to compare with later ones.
  if (!sync_ || !sync().HasStateAuthority()) {
    const auto& meta = CommandsHandler::TryGetCurrentCommandMeta();
    if (meta) client_ = meta->sender;
    return;
  }
  if (!MayBeDone("NetworkMute")) return;
  LogInfo(Format("[QuellinPawn] Received NetworkMute: {0} for {1}", value, Describe()), this);
  // Set before the events are raised, so that a listener who reads isMuted finds the new value.
  isMuted = value;
  InvokeMuteStateChanged(false, value);
}

void QuellinPawn::BridgeResolve() {
  if (!sync_) return;
  sync_->SetEnabled(false);
  sync_->SetEnabled(true);
}

}  // namespace zevrin::rooms
