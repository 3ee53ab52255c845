#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/OrderedMap.h"
#include "engine/scene/SceneObject.h"
#include "rooms/QuellinRoomLauncher.h"

// A screen on which people choose their room themselves.

namespace zevrin::rooms::dialogs {

/// A room in the list. The scene wires what it tells to labels.
class QuellinRoomDataUI : public engine::Component {
 public:
  using RoomData = quellin::cloud::RoomData;

  engine::Event<std::string> OnRoomSetupName;         // "Rooftop_Kim (eu)"
  engine::Event<std::string> OnRoomSetupPlayerCount;  // "3/10"
  engine::Event<RoomData> OnClickRoom;
  engine::Event<bool> OnSelected;

  const RoomData& roomData() const { return roomData_; }
  void SetRoomData(const RoomData& room);
  bool IsFull() const { return roomData_.IsFull(); }
  void OnClick();
  void Highlight(bool isSelected) { OnSelected.Raise(isSelected); }

 private:
  RoomData roomData_;
};
BOOST_DESCRIBE_STRUCT(QuellinRoomDataUI, (),
                      (OnRoomSetupName, OnRoomSetupPlayerCount, OnClickRoom, OnSelected, OnClick,
                       Highlight))

/// Lists the rooms that the launcher knows and has it fetch them again and again. After each list a
/// room with a free place is selected, if there is one.
class QuellinRoomsUI : public engine::Component {
 public:
  using Row = engine::Ref<QuellinRoomDataUI>;

  Row roomTemplate;  // rows are copies of it, beside it; a button at or below it selects them
  bool filterBySceneName = true;
  engine::Ref<QuellinRoomLauncher> quellinRoomLauncher;  // none: the program's
  float refreshInterval = 5;                             // seconds

  engine::Event<std::string> OnPrivateRoomNameChanged;  // empty: there is none
  engine::Event<bool> OnRoomsUpdating;
  engine::Event<bool> OnRoomSelected;  // whether any is

  void DisplayRoomsList(const QuellinRoomLauncher::Rooms& rooms);
  void RequestRoomsListRefresh();

  /// From the next list on it shows the rooms of this name alone, hidden ones too.
  void SetPrivateRoomName(const std::string& name);
  void ClearPrivateRoomName();

  const Row& selectedRoomUI() const { return selectedRoomUI_; }
  void SelectRoom(Row row);
  /// Without one it goes into a room of the scene; but first it wants a fresh list.
  void JoinSelectedRoom();

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void RemoveRowsBut(const QuellinRoomLauncher::Rooms& listed);
  bool IsShown(const quellin::cloud::RoomData& room) const;
  void Show(const quellin::cloud::RoomData& room);
  void SelectOpenRoom();

  engine::OrderedMap<std::uint64_t, Row> roomsObjectsMap_;  // by unique id
  Row selectedRoomUI_;
  std::optional<std::string> privateRoomName_;
  double lastRoomsUpdateTime_ = 0;
  double lastRefreshRequestTime_ = 0;
};
BOOST_DESCRIBE_STRUCT(QuellinRoomsUI, (),
                      (roomTemplate, filterBySceneName, quellinRoomLauncher, refreshInterval,
                       OnPrivateRoomNameChanged, OnRoomsUpdating, OnRoomSelected,
                       RequestRoomsListRefresh, SetPrivateRoomName, ClearPrivateRoomName,
                       SelectRoom, JoinSelectedRoom))

/// Tells the name of the launcher's room whenever that is another.
class RoomNameUI : public engine::Component {
 public:
  std::string roomName;
  engine::Event<std::string> OnRoomNameChanged;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(RoomNameUI, (), (roomName, OnRoomNameChanged))

/// Makes a room: one, also if it is pressed twice.
class QuellinCreateRoomButton : public engine::Component {
 public:
  std::string RoomName;  // empty: the scene's
  /// None: the nearest above it, or the program's.
  engine::Ref<QuellinRoomLauncher> quellinRoomLauncher;

  void Create();
  void SetRoomName(const std::string& name) { RoomName = name; }

 protected:
  void WhenCreated() override;

 private:
  double waitsUntil_ = 0;
};
BOOST_DESCRIBE_STRUCT(QuellinCreateRoomButton, (),
                      (RoomName, quellinRoomLauncher, Create, SetRoomName))

/// Shows one of three menus: while there is no server, while there is no room, and in the room.
class QuellinConnectionMenuSelector : public engine::Component {
 public:
  engine::Ref<QuellinRoomLauncher> roomLauncher;  // none: the program's
  engine::Ref<engine::SceneObject> connectToMasterMenu, connectToRoomMenu, spawnPlayerMenu;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(QuellinConnectionMenuSelector, (),
                      (roomLauncher, connectToMasterMenu, connectToRoomMenu, spawnPlayerMenu))

}  // namespace zevrin::rooms::dialogs
