#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "rooms/QuellinRoomLauncher.h"

namespace zevrin::app {

/// Joins the room of each space that the player comes into, where the others are, and does so again
/// when the connection is lost. Beside the room launcher.
class Presence : public engine::Component {
 public:
  inline static engine::Ref<Presence> Instance;

  engine::Event<std::string> OnJoined;  // the space

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  void Enter(engine::Scene scene, engine::LoadMode mode);
  void Seek() { isSeeking_ = true; }
  void TakeList() { hasList_ = true; }
  engine::Routine StayInRoom();

  engine::Ref<rooms::QuellinRoomLauncher> launcher_;
  bool isSeeking_ = false;  // a room
  bool hasList_ = false;    // of the rooms that there are
};
BOOST_DESCRIBE_STRUCT(Presence, (), (OnJoined))

}  // namespace zevrin::app
