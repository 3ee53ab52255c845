#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "rooms/QuellinRoomLauncher.h"

namespace zevrin::app {

/// Knows which space the player is in. It joins the room there, where the others are, and does so
/// again when the connection is lost. Beside the room launcher.
class Presence : public engine::Component {
 public:
  inline static engine::Ref<Presence> Instance;

  engine::Event<> OnEntered;            // a space
  engine::Event<> OnLeft;               // now he is in none: signed out, or looking at the city map
  engine::Event<std::string> OnJoined;  // the room of that space

  /// To the space that he was in last, or the first one.
  void Return();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  void Enter(engine::Scene scene, engine::LoadMode mode);
  void Seek() { isSeeking_ = true; }
  void TakeList() { hasList_ = true; }
  engine::Routine StayInRoom();

  engine::Ref<rooms::QuellinRoomLauncher> launcher_;
  std::string space_;
  bool isSeeking_ = false;  // a room
  bool hasList_ = false;    // of the rooms that there are
};
BOOST_DESCRIBE_STRUCT(Presence, (), (OnEntered, OnLeft, OnJoined))

}  // namespace zevrin::app
