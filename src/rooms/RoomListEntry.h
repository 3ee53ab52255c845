#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace zevrin::rooms {

/// A room in the lobby: its name and how many are there, "3/10".
class RoomListEntry : public engine::Component {
 public:
  engine::Ref<engine::Label> RoomNameText;
  engine::Ref<engine::Label> RoomPlayersText;
  engine::Ref<engine::Button> JoinRoomButton;
  std::string roomName;

  void Initialize(const std::string& name, std::uint8_t current, std::uint8_t maximum);
  /// It is shown and has a free place, as far as its text can be read.
  bool IsOpen() const;
};
BOOST_DESCRIBE_STRUCT(RoomListEntry, (),
                      (RoomNameText, RoomPlayersText, JoinRoomButton, roomName, Initialize))

}  // namespace zevrin::rooms
