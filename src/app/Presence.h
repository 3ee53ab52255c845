#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <string>

#include "rooms/ZevRoomLauncher.h"

namespace zevrin::app {

/// Knows which space the player is in. It joins the room there, where the others are, and does so
/// again when the connection is lost. On the way to a private meetup that is the meetup's room,
/// once it has opened. Rooms come from the small world, else from the cloud, where he is a guest.
/// Beside the room launcher.
class Presence : public engine::Component {
 public:
  inline static engine::Ref<Presence> Instance;

  /// Says which room that is. Its object is switched off and on again when the player goes
  /// elsewhere than to the meetup.
  engine::Ref<rooms::ZevRoomLauncher> entry;

  engine::Event<> OnEntered;            // a space
  engine::Event<> OnLeft;               // now he is in none: signed out, or looking at the city map
  engine::Event<std::string> OnJoined;  // the room of that space
  engine::Event<bool> OnCutOff;  // whether he has sought the others there in vain for a while

  /// To the space that he was in last, or the first one.
  void Return();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void Enter(engine::Scene scene, engine::LoadMode mode);
  void OpenRoomOf(const std::string& scene);
  void Seek() { isSeeking_ = isApart_ = true; }
  void TakeList() { hasList_ = true; }
  engine::Routine StayInRoom();
  engine::Routine FetchRooms();
  engine::Routine Recover();
  engine::Routine WaitUntil(std::function<bool()> condition, double patience);

  engine::Ref<rooms::QuellinRoomLauncher> launcher_;
  std::string space_;
  bool isSeeking_ = false;  // a room
  bool hasList_ = false;    // of the rooms that there are
  bool isApart_ = false;    // from the others, until he is in their room
  bool isCutOff_ = false;
  double lastTogether_ = 0;
};
BOOST_DESCRIBE_STRUCT(Presence, (), (entry, OnEntered, OnLeft, OnJoined, OnCutOff))

}  // namespace zevrin::app
