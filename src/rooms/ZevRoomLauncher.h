#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "rooms/PrivateMeetupStatusCheck.h"
#include "rooms/QuellinRoomLauncher.h"

namespace zevrin::rooms {

/// A scene's way into its room: the public one, or that of the private meetup that the user is on
/// his way to, once it has opened. The room launcher is on while there is a room to join: before a
/// meetup begins and after its end there is none.
class ZevRoomLauncher : public engine::Component {
 public:
  engine::Event<std::string> OnJoinRoomRequest;         // the room's name
  engine::Event<std::string> OnPrivateMeetupAvailable;  // the same
  /// The player is about to be led into another room. He hasn't chosen that.
  inline static engine::Event<engine::Ref<quellin::bridge::QuellinBridge>> OnLead;

  engine::Ref<QuellinRoomLauncher> quellinRoomLauncher;  // none: that of the open scenes
  engine::Ref<PrivateMeetupStatusCheck> privateMeetupStatusCheck;

  void Launch();
  /// For a space only if the person presses for it: the program brings him there.
  void JoinRoom();
  /// Several who come at once may have made a room each, and whoever found all rooms full has made
  /// one, too. With a new list of rooms this joins the best one, if all who are here fit into it.
  /// So does whoever is in a room that isn't listed: a server that was started anew while he was on
  /// his way in has opened it for him, and nobody finds him there.
  void JoinEarlierRoom();
  /// Whether the last list has another room of this scene, or meetup, without a free place.
  bool IsAnotherRoomFull() const;
  /// The private one that he is in; none in a public room.
  const PrivateMeetupData* Meetup() const;
  /// For developers: as if a meetup were pending.
  void TestPrivateMeetup();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  std::string RoomName() const;  // the beginning of a public one's
  void WhenMeetupAvailable();
  void WhenMeetupFinished();
};
BOOST_DESCRIBE_STRUCT(ZevRoomLauncher, (),
                      (OnJoinRoomRequest, OnPrivateMeetupAvailable, quellinRoomLauncher,
                       privateMeetupStatusCheck, Launch, JoinRoom, TestPrivateMeetup))

/// Marks an object of a scene; does nothing.
class ZevRoomManager : public engine::Component {};
BOOST_DESCRIBE_STRUCT(ZevRoomManager, (), ())

}  // namespace zevrin::rooms
