#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <optional>
#include <string>
#include <utility>

#include "rooms/ZevRoomLauncher.h"
#include "session/Asker.h"

namespace zevrin::app {

/// Brings the player to the others in his space: it joins the room there, and does so again when
/// the connection is lost. On the way to a private meetup that is the meetup's room, once it has
/// opened. Rooms come from the small world, else from the cloud, where he is a guest. Beside the
/// room launcher, and like it one for each stay in a space.
class Presence : public engine::Component {
 public:
  /// None where he is in no space: signed out, or looking at the city map.
  inline static engine::Ref<Presence> Instance;
  inline static engine::Event<std::string> OnJoined;  // a room of that space

  engine::Ref<rooms::ZevRoomLauncher> entry;  // says which room that is
  std::string voices;  // the channel of all who are in his scene, whatever their room
  engine::Event<std::string> OnVoices;  // that, once he is in a room
  engine::Event<bool> OnUnheard;        // whether only voices have not come through for a while
  engine::Event<bool> OnCutOff;  // whether he has sought the others there in vain for a while
  engine::Event<std::string> OnReason;  // why: what to tell him, by its key
  engine::Event<bool> OnCrowded;        // whether he is alone because their room is full
  engine::Event<bool> OnRemoved;  // whether a moderator or the room's host has put him out of it

  /// To the space that he was in last, and its meetup if he was there for one, or to the first one.
  static void Return();
  /// To the others, after he was removed.
  void ComeBack();
  /// Voices don't go the room's way: a network may let only that through.
  void SetUnheard(bool isUnheard);
  /// Where nobody else stands, if he has just arrived.
  void LookForPlace();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void Seek() { isSeeking_ = isApart_ = true; }
  void TellVoices();
  void TakeList() { hasList_ = true; }
  void TellReason(engine::Ref<quellin::bridge::QuellinBridge>,
                  const quellin::ConnectionException& failure);
  void BeRemoved();
  void NoteMeetup(const rooms::PrivateMeetupData* meetup);
  void JoinRoom(std::uint64_t last);
  engine::Routine StepAside();
  bool IsAlone() const;
  bool MayMove() const;
  engine::Routine StayInRoom();
  engine::Routine LookForOthers();
  engine::Routine JoinOthers();
  engine::Routine FetchRooms();
  engine::Routine Recover();
  engine::Routine WaitUntil(std::function<bool()> condition, double patience);

  engine::Ref<rooms::QuellinRoomLauncher> launcher_;
  engine::RunningRoutine steppingAside_;
  inline static std::string lastSpace_;
  bool isSeeking_ = true;  // a room
  bool hasList_ = false;   // of the rooms that there are
  bool isApart_ = false;   // from the others, until he is in their room
  bool isCutOff_ = false;
  double lastTogether_ = 0;
  bool areVoicesAway_ = false;
  bool isUnheard_ = false;
  double lastHeard_ = 0;
  inline static bool areVoicesBlocked_ = false;  // also in the next space, until they get through
  /// Whose room he was in last, if it was that of one, and who he is.
  inline static std::optional<std::pair<rooms::PrivateMeetupData, session::Asker>> lastMeetup_;
  std::uint64_t room_ = 0;  // the one that was found for him; he may have chosen another since
  double joined_ = 0;       // when
  int failures_ = 0;        // since he was in a room
};
BOOST_DESCRIBE_STRUCT(Presence, (),
                      (entry, OnVoices, OnUnheard, OnCutOff, OnReason, OnCrowded, OnRemoved,
                       ComeBack, SetUnheard))

}  // namespace zevrin::app
