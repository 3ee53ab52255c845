/*
 * Keeps a list of the pawns that others control and passes kick and mute requests on to them. It
 * waits for the launcher, then follows its connection event: each connection starts a loop that
 * rebuilds the list and raises the change event. Requests look a player up in the list as last
 * built, so somebody who has just come is not found before the next update.
 */
#include "rooms/QuellinRoomControl.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::rooms {

using engine::Format, engine::LogInfo;

// Once launcher_ is set the handler is in place, so enabling again must not add it a second time.
void QuellinRoomControl::WhenEnabled() {
  if (!launcher_ && !initialization_.IsRunning()) initialization_ = StartRoutine(Initialize());
}

engine::Routine QuellinRoomControl::Initialize() {
  while (!QuellinRoomLauncher::Instance) co_await engine::NextFrame();
  launcher_ = QuellinRoomLauncher::Instance;
  LogInfo("[QuellinRoomControl] initialized");
  launcher_->onConnectedToRoom.Add(this, &QuellinRoomControl::OnConnectedToRoom);
  // A connection made before the handler was added raised its event unheard, so it is made up for
  // here.
  if (launcher_->isConnectedToRoom()) OnConnectedToRoom(launcher_->currentRoomName());
}

void QuellinRoomControl::OnConnectedToRoom(const std::string& name) {
  LogInfo("[QuellinRoomControl] Connected to Room: " + name);
  // Without this a second connection would leave two loops running side by side.
  refresh_.Stop();
  refresh_ = StartRoutine(Refresh());
}

engine::Routine QuellinRoomControl::Refresh() {
  while (launcher_ && launcher_->IsBridgeConnected()) {
    co_await engine::Delay(1);
    UpdatePlayersList();
  }
  LogInfo("[QuellinRoomControl] Bridge Disconnected");
}

void QuellinRoomControl::UpdatePlayersList() {
  roomClientInfos_.clear();
  for (const auto& [entity, state] : launcher_->bridge->entitiesManager()->NetworkEntities()) {
    if (!state->sync) {
      LogInfo(Format("[QuellinRoomControl] Entity {0} has no QuellinSync", entity.ToString()));
      continue;
    }
    auto* pawn = state->sync->Owner().Get<QuellinPawn>();
    // Entities that this client has authority over are left out, which is why isMine can be false
    // for each entry.
    if (!pawn || state->HasStateAuthority()) continue;
    roomClientInfos_.push_back({entity.index, false, pawn->Owner().name, pawn});
  }
  OnRoomClientInfosChanged.Raise(roomClientInfos_);
}

QuellinPawn* QuellinRoomControl::Find(std::uint32_t playerID) const {
  // nullptr stands for an unknown number as well as for an entry whose pawn reference is empty;
  // callers log both as not found.
  const auto found = std::ranges::find(roomClientInfos_, playerID, &RoomClientInfo::clientId);
  return found == roomClientInfos_.end() ? nullptr : found->pawn.Get();
}

void QuellinRoomControl::KickPlayer(std::uint32_t playerID) {
  LogInfo(Format("[QuellinRoomControl] KickPlayer: {0}", playerID));
  if (auto* pawn = Find(playerID)) return pawn->Kick();
  LogInfo(Format("[QuellinRoomControl] KickPlayer: {0} not found", playerID));
}

void QuellinRoomControl::MutePlayer(std::uint32_t playerID, bool isMuted) {
  LogInfo(Format("[QuellinRoomControl] MutePlayer: {0} isMuted: {1}", playerID, isMuted));
  if (auto* pawn = Find(playerID)) return pawn->Mute(isMuted);
  LogInfo(Format("[QuellinRoomControl] MutePlayer: {0} not found", playerID));
}

}  // namespace zevrin::rooms
