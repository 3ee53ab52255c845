#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"
#include "engine/text/DateTime.h"

namespace zevrin::rooms {

/// Tells a scene whether the private meetup that the user is on his way to is open, when it opens,
/// and how long it still is.
class PrivateMeetupStatusCheck : public engine::Component {
 public:
  bool isCheckOnAwake = false;

  engine::Event<std::string> OnAlreadyEnded;  // when it ended, for people
  engine::Event<std::string> OnStartSoon;     // when it opens
  engine::Event<> OnAvailable;
  engine::Event<double> OnTimerUpdate;  // the seconds that are left, each frame
  engine::Event<std::string> OnFinished;
  engine::Event<std::string> OnMeetupLink;  // to it on the web

  /// Does nothing where there is no meetup.
  void CheckMeetup();
  /// For any component to run.
  engine::Routine Check_Routine();
  /// It waits no longer for the meetup's beginning or end. Switching it off only pauses that.
  void StopWatching() { isUpdateForBegin_ = isUpdateForEnd_ = false; }

  /// For developers: a meetup in this scene that opens in a minute, for a minute.
  void TestMeetup();

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  static void TellEnd(engine::Event<std::string>& event, engine::DateTime end);

  bool isUpdateForBegin_ = false;
  bool isUpdateForEnd_ = false;
};
BOOST_DESCRIBE_STRUCT(PrivateMeetupStatusCheck, (),
                      (isCheckOnAwake, OnAlreadyEnded, OnStartSoon, OnAvailable, OnTimerUpdate,
                       OnFinished, OnMeetupLink, CheckMeetup, StopWatching, TestMeetup))

}  // namespace zevrin::rooms
