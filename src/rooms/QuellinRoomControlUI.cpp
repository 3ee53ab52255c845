/*
 * Shows the room's players as a list of labels and offers kicking and muting, one by one or all
 * together. The room control raises its list, ShowPlayers matches the labels to it by clientId,
 * and each label then reads its pawn every frame. Clicks go straight to the pawn, and the label
 * shows the result once the pawn's own state has changed.
 */
#include "rooms/QuellinRoomControlUI.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/text/Direction.h"

namespace zevrin::rooms {

void PlayerLabel::WhenCreated() {
  if (kickButton) kickButton->OnClick.Add(this, &PlayerLabel::Kick);
  if (muteButton) muteButton->OnClick.Add(this, &PlayerLabel::MuteToggle);
}

void PlayerLabel::EachFrame() {
  if (!quellinPawn) return;
  const bool isModerator = quellinPawn->isModerator;
  if (muteToggle) {
    // Taken from the pawn and not from the last click, so a mute that comes from elsewhere shows
    // too.
    muteToggle->SetSilently(quellinPawn->isMuted);
    muteToggle->Owner().SetActive(!isModerator);
  }
  if (kickButton) kickButton->Owner().SetActive(!isModerator);
  if (playerNameText) {
    // The mark goes into the text alone. Were it added to playerName, it would grow by one with
    // each frame.
    playerNameText->text =
        isModerator ? engine::WithOwnDirection(playerName) + " (Moderator)" : playerName;
  }
}

void PlayerLabel::SetPlayerName(const std::string& name) {
  playerName = name;
  // Written at once because EachFrame does nothing until there is a pawn.
  if (playerNameText) playerNameText->text = name;
}

void PlayerLabel::Kick() {
  engine::LogInfo("Kicking " + playerName);
  quellinPawn->Kick();
}

void PlayerLabel::MuteToggle() {
  engine::LogInfo("Muting " + playerName);
  // Asks for the opposite of the pawn's present state: a muted player gets Mute(false).
  Mute(!quellinPawn->isMuted);
}

void PlayerLabel::Mute(bool newValue) {
  quellinPawn->Mute(newValue);
}

void QuellinRoomControlUI::WhenEnabled() {
  if (!roomControl) roomControl = Owner().GetUpwards<QuellinRoomControl>();
  // Paired with the removal in WhenDisabled, so switching the list off and on leaves one handler.
  roomControl->OnRoomClientInfosChanged.Add(this, &QuellinRoomControlUI::ShowPlayers);
}

void QuellinRoomControlUI::WhenDisabled() {
  if (!roomControl) return;
  roomControl->OnRoomClientInfosChanged.Remove(this, &QuellinRoomControlUI::ShowPlayers);
}

void QuellinRoomControlUI::ShowPlayers(const QuellinRoomControl::Infos& players) {
  // With labels for 3 and 5 and players 5 and 8, the label of 3 is destroyed here, that of 5 is
  // kept and 8 gets a new one below. An entry whose label has gone by other means is dropped too,
  // so that its player is given a fresh one.
  playerLabels_.EraseIf([&](const auto& entry) {
    const auto& [clientId, label] = entry;
    const bool isGone = std::ranges::count(players, clientId, &RoomClientInfo::clientId) == 0;
    if (isGone && label) engine::Destroy(&label->Owner());
    return isGone || !label;
  });
  for (const auto& player : players) {
    if (player.isMine) continue;
    // Must be asked before the subscript, which puts in an empty entry for an unknown number.
    const bool isNew = !playerLabels_.contains(player.clientId);
    auto& label = playerLabels_[player.clientId];
    if (isNew) label = &AddLabel();
    label->SetPlayerName(player.playerName);
    label->quellinPawn = player.pawn;
    // Comes last, so that a new label has its name and pawn before it is switched on.
    if (isNew) label->Owner().SetActive(true);
  }
  OnAlone.Raise(playerLabels_.empty());
  OnAudible.Raise(IsAnyMuted(false));
  OnMuted.Raise(IsAnyMuted(true));
}

/// Of those whom a moderator can mute.
bool QuellinRoomControlUI::IsAnyMuted(bool isMuted) const {
  // Moderators and labels without a pawn count for neither value. With one player muted and
  // another not, both events say true; with moderators alone, both say false.
  return std::ranges::any_of(playerLabels_, [&](const auto& entry) {
    const auto& pawn = entry.second->quellinPawn;
    return pawn && !pawn->isModerator && pawn->isMuted == isMuted;
  });
}

PlayerLabel& QuellinRoomControlUI::AddLabel() {
  // The copy goes beside the template, or under this object if the template has no parent.
  auto* parent = playerLabelTemplate->GetTransform().Parent();
  auto& copy = engine::Copy(*playerLabelTemplate, parent ? parent : &GetTransform());
  return *engine::Ref(copy.Get<PlayerLabel>());
}

/// The players as they are now: what is done to one may change the list.
std::vector<engine::Ref<QuellinPawn>> QuellinRoomControlUI::Pawns() const {
  std::vector<engine::Ref<QuellinPawn>> pawns;
  for (const auto& [clientId, label] : playerLabels_) {
    if (!label) continue;
    if (label->quellinPawn) {
      pawns.push_back(label->quellinPawn);
    } else {
      engine::LogWarning("[QuellinRoomControlUI] QuellinPawn is null for " + label->Describe(),
                         this);
    }
  }
  return pawns;
}

void QuellinRoomControlUI::MuteAll(bool isMuted) {
  for (const auto& pawn : Pawns()) pawn->Mute(isMuted);
}

void QuellinRoomControlUI::KickAll() {
  for (const auto& pawn : Pawns()) pawn->Kick();
}

}  // namespace zevrin::rooms
