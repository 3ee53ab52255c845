/*
 * Keeps the moderator's list of players in step with the room, and decides whether the panel may
 * be opened. Enabling starts a wait for the launcher; a connection starts a poll that gathers
 * names, compares them with the last list, and adds, updates or removes lines in the panel. Both
 * handlers use their references as soon as they are enabled, so these must be set before. The
 * second handler waits for a profile and raises its events if the address is a listed one.
 */
#include "rooms/meetups/ModerationHandler.h"

#include <algorithm>

#include "engine/text/Format.h"
#include "rooms/QuellinPawn.h"
#include "rooms/QuellinRoomLauncher.h"

namespace zevrin::rooms::meetups {

using engine::Format, engine::LogInfo;

void ModerationHandler::WhenEnabled() {
  roomSettings_ = {};
  UpdateGlobalUI();
  // Enabling again replaces a wait that may still be running, so that one routine at most looks
  // for the launcher.
  wait_.Stop();
  wait_ = StartRoutine(WaitForLauncher());
}

engine::Routine ModerationHandler::WaitForLauncher() {
  while (!QuellinRoomLauncher::Instance) co_await engine::NextFrame();
  auto& launcher = *QuellinRoomLauncher::Instance;
  // Taken off first, because enabling the component again would otherwise subscribe it twice.
  launcher.onConnectedToRoom.Remove(this, &ModerationHandler::OnConnectedToRoom);
  launcher.onConnectedToRoom.Add(this, &ModerationHandler::OnConnectedToRoom);
  // For a room that was entered before the subscription the event has already passed, so it is
  // handled here.
  if (launcher.isConnectedToRoom()) OnConnectedToRoom(launcher.currentRoomName());
}

// An open panel stays as it is; the new rights count from the next SwitchModeratorUI.
void ModerationHandler::SetRights(MeetupRights meetupRights) {
  LogInfo(Format("ModerationHandler got new rights: {0}", meetupRights));
  rights_ = meetupRights;
}

void ModerationHandler::SwitchModeratorUI() {
  // A space can't have the check that tells it of them.
  const MeetupRights rights = std::min(rights_, MeetupRightsCheck::currRights);
  // The lower value carries more rights, so the minimum is the better of the two: PARTICIPANT here
  // and ADMIN in the static give ADMIN, which passes.
  if (rights == MeetupRights::PARTICIPANT) {
    return engine::LogWarning(Format("ModerationHandler: not enough rights: {0}", rights), this);
  }
  isModeratorUIActive_ = !isModeratorUIActive_;
  LogInfo(Format("ModerationHandler: SwitchModeratorUI Call! _isModeratorUIActive={0}",
                 isModeratorUIActive_));
  (isModeratorUIActive_ ? onMenuON : onMenuOFF).Raise();
  moderatorUI->Owner().SetActive(isModeratorUIActive_);
}

void ModerationHandler::OnConnectedToRoom(const std::string&) {
  poll_.Stop();
  poll_ = StartRoutine(PollRoom());
}

engine::Routine ModerationHandler::PollRoom() {
  while (QuellinRoomLauncher::Instance && QuellinRoomLauncher::Instance->IsBridgeConnected()) {
    // The launcher can go during this wait, which is why UpdatePlayersList looks for it and its
    // bridge again.
    co_await engine::Delay(1);
    UpdatePlayersList();
  }
}

void ModerationHandler::OnDisconnectedListener() {
  roomSettings_ = {};
  // The names in listed_ stay. The next update still fills the panel, since ShowPlayer asks the
  // panel who has a line, and removing an id without one changes nothing.
  moderatorUI->ClearAll();
  UpdateGlobalUI();
}

void ModerationHandler::OnJoinedRoom() {
  LogInfo(Format("ModerationHandler: order? OnJoinedRoom _roomSettings:{0}",
                 roomSettings_.Players.size()));
}

void ModerationHandler::UpdatePlayersList() {
  const auto launcher = QuellinRoomLauncher::Instance;
  if (!launcher || !launcher->bridge || !launcher->bridge->ClientConnections()) return;
  std::map<std::string, std::string> players;  // names by id
  for (const auto& connection : launcher->bridge->ClientConnections()->GetAll()) {
    // Connections of the same name share one id, and so one line.
    if (!connection->sync) continue;
    const std::string& name = connection->sync->Owner().name;
    players[name] = name;
  }
  for (const auto& [entity, state] : launcher->bridge->entitiesManager()->NetworkEntities()) {
    const auto* pawn = state->sync ? state->sync->Owner().Get<QuellinPawn>() : nullptr;
    if (!pawn || state->HasStateAuthority() || pawn->IsOfConnection()) continue;
    const std::string& name = pawn->Owner().name;
    // A second avatar named Ben with entity index 7 gets the id "Ben 7", while both lines show
    // "Ben". If the first one leaves, the other becomes "Ben" at the next update and the line "Ben
    // 7" goes.
    players[players.contains(name) ? Format("{0} {1}", name, entity.index) : name] = name;
  }
  // The exchange stores the new list and hands back the old one, so the loop visits those listed
  // last time and drops whoever is missing now.
  for (const auto& [id, name] : std::exchange(listed_, players)) {
    if (!players.contains(id)) moderatorUI->RemovePlayer(id);
  }
  for (const auto& [id, name] : players) ShowPlayer(id, name);
}

void ModerationHandler::ShowPlayer(const std::string& playerId, const std::string& name) {
  constexpr PlayerMetaspaceSettings kOpen{.IsTextChat = true, .IsAudioChat = true};
  auto* label = moderatorUI->GetPlayer(playerId);
  // A new line gets the same status as a refreshed one: both chats on, and not the master client.
  if (!label) return moderatorUI->AddPlayer(playerId, name, kOpen, false);
  label->UpdateName(name);
  label->UpdateStatus(kOpen, false);
}

void ModerationHandler::UpdateGlobalUI() {
  using voice::AudioType;
  moderatorUI->SetMetaSpaceText(roomSettings_.RoomMetaspace);
  moderatorUI->SetAudioTypeText(roomSettings_.Is3DSound ? AudioType::Audio3D : AudioType::Audio2D);
  moderatorUI->SetGlobalAudioToggle(roomSettings_.IsGlobalAudioChat);
  moderatorUI->SetGlobalTextToggle(roomSettings_.IsGlobalTextChat);
}

void ModerationProfileHandler::WhenEnabled() {
  _getProfileApiRequest->onSuccess.Add(this, &ModerationProfileHandler::OnSuccess);
  _getProfileApiRequest->onError.Add(this, &ModerationProfileHandler::OnError);
}

void ModerationProfileHandler::WhenDisabled() {
  if (!_getProfileApiRequest) return;
  _getProfileApiRequest->onSuccess.Remove(this, &ModerationProfileHandler::OnSuccess);
  _getProfileApiRequest->onError.Remove(this, &ModerationProfileHandler::OnError);
}

void ModerationProfileHandler::OnSuccess(const session::ProfileResponse& response) {
  LogInfo("[ModerationProfileHandler] On Success profile request Limit request ProfileResponse");
  // Compared exactly, so a difference in capitals is enough to be no moderator.
  if (std::ranges::count(moderatorEmails, response.data.email) == 0) return;
  _isProfileYasModerationRights.Raise();
  _onStartMobilePlatformTrigger->OnMobilePlatform.Raise();
}

// No event is raised, so for the scene a failed request is like a profile that isn't listed.
void ModerationProfileHandler::OnError(engine::WebResult result, const std::string& error) {
  LogInfo(Format("[ModerationProfileHandler] On Error profile request with result{0} and error {1}",
                 result, error));
}

}  // namespace zevrin::rooms::meetups
