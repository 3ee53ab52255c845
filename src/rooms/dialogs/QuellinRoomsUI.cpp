/*
 * Runs the screen on which a person picks, joins or makes a room through a QuellinRoomLauncher.
 * The list asks the launcher for rooms at an interval, and the launcher's onRoomsUpdated brings
 * them to DisplayRoomsList, which filters them, drops the rows that are gone, updates or adds the
 * others and then sees to the selection. Rows are kept by the room's unique id, so a selection
 * outlives a refresh. The smaller components poll the launcher each frame or hand it a request for
 * a new room.
 */
#include "rooms/dialogs/QuellinRoomsUI.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/MainScene.h"
#include "engine/scene/PersonsAct.h"
#include "engine/text/Format.h"
#include "rooms/PlainLine.h"
#include "ui/ClickRelay.h"

namespace zevrin::rooms::dialogs {

using engine::Clock, engine::Format, engine::LogInfo, engine::LogWarning;
using quellin::cloud::RoomData;

namespace {

/// A space takes nobody to another room without a click of his.
bool MayLeaveRoom() {
  return !engine::Foreign::Acts() || engine::PersonsAct::IsHandled();
}

bool HasServer(const QuellinRoomLauncher& launcher) {
  return launcher.IsCloudServerOnline() || launcher.IsReplicationServerOnline();
}

/// The scene that a room is named after; empty if there is none.
std::string PrefixOf(const std::string& name) {
  // Without an underscore find gives npos and the whole name is the prefix: "Rooftop_Kim" and
  // "Rooftop" both give "Rooftop", while "_Kim" gives an empty one.
  std::string prefix = name.substr(0, name.find('_'));
  if (name.empty()) {
    LogWarning("[QuellinRoomsUI] newRoomData.RoomName is null or empty");
  } else if (prefix.empty()) {
    LogInfo("[QuellinRoomsUI] Failed to extract room name prefix from RoomName: '" + name + "'");
  }
  return prefix;
}

}  // namespace

void QuellinRoomDataUI::SetRoomData(const RoomData& room) {
  // The row keeps its own copy, which clicks, IsFull and joining use until the next list.
  roomData_ = room;
  constexpr std::size_t kLongest = 60;  // somebody has named it
  OnRoomSetupName.Raise(PlainLine(room.RoomName(), kLongest) + " (" + room.host.region + ")");
  OnRoomSetupPlayerCount.Raise(Format("{0}/{1}", room.connectedPlayers, room.maxPlayers));
}

void QuellinRoomDataUI::OnClick() {
  LogInfo("[QuellinRoomButton] OnClick: " + roomData_.RoomName());
  OnClickRoom.Raise(roomData_);
}

void QuellinRoomsUI::WhenEnabled() {
  if (!quellinRoomLauncher) quellinRoomLauncher = QuellinRoomLauncher::Instance;
  if (!quellinRoomLauncher) return;  // it may still come
  quellinRoomLauncher->onRoomsUpdated.Add(this, &QuellinRoomsUI::DisplayRoomsList);
}

void QuellinRoomsUI::WhenDisabled() {
  if (!quellinRoomLauncher) return;
  quellinRoomLauncher->onRoomsUpdated.Remove(this, &QuellinRoomsUI::DisplayRoomsList);
}

void QuellinRoomsUI::EachFrame() {
  // Tries again each frame until a launcher exists; WhenEnabled then subscribes to it.
  if (!quellinRoomLauncher) WhenEnabled();
  if (!quellinRoomLauncher) return;
  if (Clock::Now() - lastRefreshRequestTime_ > refreshInterval) RequestRoomsListRefresh();
}

void QuellinRoomsUI::RequestRoomsListRefresh() {
  // Noted even when no server is there, so the next try waits for the interval and doesn't come
  // with the next frame. A refresh asked for by hand restarts the interval too.
  lastRefreshRequestTime_ = Clock::Now();
  OnRoomsUpdating.Raise(true);
  if (HasServer(*quellinRoomLauncher)) quellinRoomLauncher->RefreshRooms();
}

void QuellinRoomsUI::SetPrivateRoomName(const std::string& name) {
  // An emptied text field asks for no room without a name.
  privateRoomName_ = name.empty() ? std::nullopt : std::optional(name);
  LogInfo("[QuellinRoomsUI] Private room name set to: " + name);
  OnPrivateRoomNameChanged.Raise(name);
}

void QuellinRoomsUI::ClearPrivateRoomName() {
  privateRoomName_.reset();
  LogInfo("[QuellinRoomsUI] Private room name cleared");
  OnPrivateRoomNameChanged.Raise({});
}

void QuellinRoomsUI::DisplayRoomsList(const QuellinRoomLauncher::Rooms& rooms) {
  OnRoomsUpdating.Raise(false);
  lastRoomsUpdateTime_ = Clock::Now();
  auto listed = rooms;
  if (privateRoomName_) {
    std::erase_if(listed,
                  [&](const RoomData& room) { return room.RoomName() != privateRoomName_; });
    LogInfo(Format("Filtering by private room name: {0}, found {1} rooms", *privateRoomName_,
                   listed.size()));
  }
  // IsShown runs after the filter by name, so the hidden rooms it lets through are only those of
  // the private name.
  std::erase_if(listed, [&](const RoomData& room) { return !IsShown(room); });
  RemoveRowsBut(listed);
  for (const RoomData& room : listed) Show(room);
  // A choice stands as long as its room is listed and has a free place. If the selected room
  // reaches 10/10, the first open row takes over.
  if (!selectedRoomUI_ || selectedRoomUI_->IsFull()) SelectOpenRoom();
}

bool QuellinRoomsUI::IsShown(const RoomData& room) const {
  const bool isHidden = std::ranges::count(room.tags, QuellinRoomLauncher::HIDDEN_ROOM_TAG) > 0;
  if (isHidden && !privateRoomName_) return false;
  // The prefix serves only the messages here; IsOfScene makes the decision.
  const std::string prefix = PrefixOf(room.RoomName());
  const std::string scene = engine::MainScene().Name();
  if (!filterBySceneName || scene.empty()) return true;
  if (prefix.empty()) {
    LogWarning("[QuellinRoomsUI] Skipping room '" + room.RoomName() +
               "' due to empty roomNamePrefix");
  }
  return quellinRoomLauncher->IsOfScene(room, scene);
}

void QuellinRoomsUI::RemoveRowsBut(const QuellinRoomLauncher::Rooms& listed) {
  // Walks over a copy, because the loop erases from the map itself.
  const auto rows = roomsObjectsMap_;
  for (const auto& [id, row] : rows) {
    if (std::ranges::count(listed, id, &RoomData::uniqueId) > 0) {
      if (row != selectedRoomUI_) row->Highlight(false);
      continue;
    }
    // Deselected before it is destroyed, so that SelectRoom can still take the highlight off a
    // living row.
    if (row == selectedRoomUI_) SelectRoom(nullptr);
    engine::Destroy(&row->Owner());
    roomsObjectsMap_.erase(id);
  }
}

void QuellinRoomsUI::Show(const RoomData& room) {
  // Only a new id gets a row and a click handler. A known one keeps both, and just its data is
  // replaced below.
  if (!roomsObjectsMap_.contains(room.uniqueId)) {
    auto& copy = engine::Copy(roomTemplate->Owner(), roomTemplate->GetTransform().Parent());
    copy.name = room.RoomName();
    copy.SetActive(true);
    const Row row = roomsObjectsMap_[room.uniqueId] = copy.Get<QuellinRoomDataUI>();
    if (auto* button = copy.GetDownwards<engine::Button>(engine::Seen::All)) {
      ui::ClickRelay::Add(*button, this, [this, row] { SelectRoom(row); });
    }
  }
  roomsObjectsMap_.at(room.uniqueId)->SetRoomData(room);
}

void QuellinRoomsUI::SelectOpenRoom() {
  for (const auto& [id, row] : roomsObjectsMap_) {
    if (!row->IsFull()) return SelectRoom(row);
  }
  // Every row is full or there are none: this clears the selection and tells listeners so.
  SelectRoom(nullptr);
}

void QuellinRoomsUI::SelectRoom(Row row) {
  // The old highlight goes first, so that selecting the same row again leaves it highlighted. A
  // null row just deselects.
  if (selectedRoomUI_) selectedRoomUI_->Highlight(false);
  selectedRoomUI_ = row;
  if (row) {
    LogInfo("Selected room: " + row->roomData().RoomName());
    row->Highlight(true);
  }
  OnRoomSelected.Raise(static_cast<bool>(row));
}

void QuellinRoomsUI::JoinSelectedRoom() {
  if (!MayLeaveRoom()) return;
  if (selectedRoomUI_) {
    // A copy, since a new list that arrives during the join could destroy the row.
    const RoomData room = selectedRoomUI_->roomData();
    LogInfo("[QuellinRoomsUI] JoinSelectedRoom: " + room.RoomName());
    quellinRoomLauncher->JoinRoom(room);
  } else if (Clock::Now() - lastRoomsUpdateTime_ < refreshInterval) {
    // The list is younger than refreshInterval, so it can be relied on that nothing is open. With
    // 5 seconds, a list from second 20 and a click at 23 lead here; a click at 26 only asks for a
    // new list.
    LogInfo("[QuellinRoomsUI] No suitable rooms selected after refresh. Creating new room");
    quellinRoomLauncher->CreateOrJoinCurrentSceneRoom();
  } else {
    LogInfo("[QuellinRoomsUI] No suitable rooms selected. Refreshing rooms list");
    RequestRoomsListRefresh();
  }
}

void RoomNameUI::EachFrame() {
  if (!QuellinRoomLauncher::Instance) return;
  const std::string current = QuellinRoomLauncher::Instance->currentRoomName();
  if (current == roomName) return;
  // Stored before the event, so a listener that reads roomName finds the new one.
  roomName = current;
  OnRoomNameChanged.Raise(current);
}

void QuellinCreateRoomButton::WhenCreated() {
  if (!quellinRoomLauncher) quellinRoomLauncher = Owner().GetUpwards<QuellinRoomLauncher>();
}

void QuellinCreateRoomButton::Create() {
  if (!MayLeaveRoom()) return;
  if (RoomName.empty()) {
    RoomName = engine::MainScene().Name();
    LogInfo("[QuellinCreateRoomButton] RoomName is empty, setting to scene name: " + RoomName);
  }
  // Looked up at each press, as the program's launcher may have come after this button was
  // created.
  const auto launcher = quellinRoomLauncher ? quellinRoomLauncher : QuellinRoomLauncher::Instance;
  constexpr double kDoublePress = 1;  // seconds
  const double now = Clock::UnscaledNow();
  // Two guards against a second room: one while the launcher is making one, one by time. A press
  // at 10.0 sets the limit to 11.0, so a press at 10.4 is dropped.
  if (launcher->IsMakingRoom() || now < waitsUntil_) return;
  waitsUntil_ = now + kDoublePress;
  if (launcher->isConnectedToRoom()) return launcher->CreateAndJoinRoom(RoomName, false);
  launcher->CreateRoom(RoomName, false);  // he finds it in the list
}

void QuellinConnectionMenuSelector::EachFrame() {
  if (!roomLauncher) roomLauncher = QuellinRoomLauncher::Instance;
  const bool hasServer = roomLauncher && HasServer(*roomLauncher);
  const bool isInRoom = roomLauncher && roomLauncher->IsBridgeConnected();
  // The three conditions exclude each other, so one menu is active at a time. Without a server it
  // is the first, whatever the bridge says.
  connectToMasterMenu->SetActive(!hasServer);
  connectToRoomMenu->SetActive(hasServer && !isInRoom);
  spawnPlayerMenu->SetActive(hasServer && isInRoom);
}

}  // namespace zevrin::rooms::dialogs
