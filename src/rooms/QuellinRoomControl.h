#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>
#include <vector>

#include "rooms/QuellinPawn.h"
#include "rooms/QuellinRoomLauncher.h"

namespace zevrin::rooms {

/// Another player in the room.
struct RoomClientInfo {
  std::uint32_t clientId = 0;  // the index of his avatar's entity
  bool isMine = false;
  std::string playerName;
  engine::Ref<QuellinPawn> pawn;
};

/// Knows the other players in the room, brought up to date every second, and lets moderators act on
/// them by number.
class QuellinRoomControl : public engine::Component {
 public:
  using Infos = std::vector<RoomClientInfo>;
  engine::Event<Infos> OnRoomClientInfosChanged;  // also when nothing has

  const Infos& RoomClientInfos() const { return roomClientInfos_; }
  void UpdatePlayersList();
  void KickPlayer(std::uint32_t playerID);
  void MutePlayer(std::uint32_t playerID, bool isMuted);

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine Initialize();
  engine::Routine Refresh();
  void OnConnectedToRoom(const std::string& name);
  QuellinPawn* Find(std::uint32_t playerID) const;

  Infos roomClientInfos_;
  engine::Ref<QuellinRoomLauncher> launcher_;
  engine::RunningRoutine initialization_, refresh_;
};
BOOST_DESCRIBE_STRUCT(QuellinRoomControl, (),
                      (OnRoomClientInfosChanged, UpdatePlayersList, KickPlayer, MutePlayer))

}  // namespace zevrin::rooms
