#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "rooms/RoomListEntry.h"
#include "rooms/ZevRoomLauncher.h"

namespace zevrin::rooms {

/// Points at a room of the lobby, at first the first one with a free place, and lets the join
/// button lead there. Without such a room the button finds or makes one.
class ZevRoomPointerHandler : public engine::Component {
 public:
  engine::Ref<engine::Transform> _lobbyContentPanel;  // the entries are its children
  engine::Ref<engine::Button> _joinButton;
  engine::Ref<ZevRoomLauncher> _zevRoomLauncher;
  engine::Ref<engine::SceneObject> _loading;  // shown once the button was pressed
  engine::Ref<engine::SceneObject> _roomlistPointer;
  engine::Ref<engine::SceneObject> _chooseRoomText;  // a hint, if there is one

  void PointAtDefaultRoom();
  void SetPointer(engine::Ref<RoomListEntry> entry);
  void TrackCurrentRoom();
  void TrackRoomDelayed() { CallLater(&ZevRoomPointerHandler::TrackCurrentRoom, 1); }
  void FadeFullRooms();
  void ButtonListener(bool isRoomFound);

 private:
  std::vector<RoomListEntry*> Entries() const;
  void PointAt(const RoomListEntry& entry);
  void ShowLoading() { ButtonListener(true); }
  void FindRoom() { ButtonListener(false); }

  std::string currRoomName_;
  engine::Ref<engine::Transform> currRoomEntry_;
};
BOOST_DESCRIBE_STRUCT(ZevRoomPointerHandler, (),
                      (_lobbyContentPanel, _joinButton, _zevRoomLauncher, _loading,
                       _roomlistPointer, _chooseRoomText, PointAtDefaultRoom, SetPointer,
                       TrackCurrentRoom, TrackRoomDelayed, FadeFullRooms, ButtonListener))

/// Shows who is signed in.
class PlayerNicknameUI : public engine::Component {
 public:
  engine::Ref<engine::Label> textTarget;
  static std::string playerName();

 protected:
  void EachFrame() override { textTarget->text = playerName(); }
};
BOOST_DESCRIBE_STRUCT(PlayerNicknameUI, (), (textTarget))

/// Says that a room is full.
class MaximumUsersPanelSetActive : public engine::Component {
 public:
  inline static engine::Ref<MaximumUsersPanelSetActive> Instance;
  engine::Ref<engine::SceneObject> _maximumUsersPanel;

  void SetMaximumUsersPanelActive();

 protected:
  void WhenCreated() override { Instance = this; }
};
BOOST_DESCRIBE_STRUCT(MaximumUsersPanelSetActive, (),
                      (_maximumUsersPanel, SetMaximumUsersPanelActive))

}  // namespace zevrin::rooms
