/*
 * Keeps the lobby's pointer and its join button on the same room. A choice, by default or by hand,
 * goes through PointAt(), which stores the entry, moves the pointer and sets what the button does.
 * Without an open room the pointer is hidden and the button asks the ZevRoomLauncher for a room.
 * Two small components at the end supply the user's name and show the panel about a full room.
 */
#include "rooms/ZevRoomPointerHandler.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "session/ZevConfig.h"
#include "ui/Extensions.h"
#include "ui/widgets/Fades.h"

namespace zevrin::rooms {

using engine::LogInfo;

std::vector<RoomListEntry*> ZevRoomPointerHandler::Entries() const {
  std::vector<RoomListEntry*> entries;
  for (const auto* child : _lobbyContentPanel->Children()) {
    // Children without a RoomListEntry are skipped, so the panel may hold other things as well.
    if (auto* entry = child->Owner().Get<RoomListEntry>()) entries.push_back(entry);
  }
  return entries;
}

void ZevRoomPointerHandler::PointAtDefaultRoom() {
  const auto isSeen = [](const auto* child) { return child->Owner().IsActiveInHierarchy(); };
  const auto& children = _lobbyContentPanel->Children();
  // The hint depends on any visible child, not on a free place: it also shows when all rooms are
  // full.
  if (_chooseRoomText) _chooseRoomText->SetActive(std::ranges::any_of(children, isSeen));

  const auto entries = Entries();
  const auto open = std::ranges::find_if(entries, &RoomListEntry::IsOpen);
  if (open != entries.end()) {
    PointAt(**open);
    LogInfo("Join button automatically sets to " + currRoomName_);
    return;
  }
  // Cleared first, because TrackCurrentRoom() hides the pointer only when there is no entry.
  currRoomEntry_ = nullptr;
  TrackCurrentRoom();
  ui::SetSingleListener(*_joinButton, this, &ZevRoomPointerHandler::FindRoom);
  LogInfo("Join button automatically sets to random room");
}

void ZevRoomPointerHandler::SetPointer(engine::Ref<RoomListEntry> entry) {
  PointAt(*entry);
  LogInfo("Join button sets to " + currRoomName_);
}

void ZevRoomPointerHandler::PointAt(const RoomListEntry& entry) {
  currRoomName_ = entry.RoomNameText->text;
  currRoomEntry_ = &entry.GetTransform();
  TrackCurrentRoom();
  // For a chosen room the press only shows _loading; this class doesn't start the joining then.
  ui::SetSingleListener(*_joinButton, this, &ZevRoomPointerHandler::ShowLoading);
}

void ZevRoomPointerHandler::TrackCurrentRoom() {
  _roomlistPointer->SetActive(static_cast<bool>(currRoomEntry_));
  // The position is copied once, not followed. When the entries move, this has to run again, for
  // which TrackRoomDelayed() can be used.
  if (currRoomEntry_) _roomlistPointer->GetTransform().SetPosition(currRoomEntry_->Position());
}

void ZevRoomPointerHandler::FadeFullRooms() {
  for (auto* entry : Entries()) {
    const bool isOpen = entry->IsOpen();
    auto* fading = entry->Owner().Get<ui::widgets::CanvasGroupAlphaHandler>();
    // The handler gets true for a full room, the opposite of what the button gets below.
    if (fading) fading->SetBoolAlpha(!isOpen);
    if (entry->JoinRoomButton) entry->JoinRoomButton->interactable = isOpen;
  }
}

void ZevRoomPointerHandler::ButtonListener(bool isRoomFound) {
  if (!isRoomFound) _zevRoomLauncher->JoinRoom();
  _loading->SetActive(true);
}

std::string PlayerNicknameUI::playerName() {
  const auto& profile = session::ZevConfig::userProfile();
  // Stands in both for a missing profile and for an empty name. EachFrame() asks anew, so a
  // changed profile shows without an event.
  return profile && !profile->name.empty() ? profile->name : "NoProfile";
}

void MaximumUsersPanelSetActive::SetMaximumUsersPanelActive() {
  _maximumUsersPanel->SetActive(true);
}

}  // namespace zevrin::rooms
