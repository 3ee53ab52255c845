#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"
#include "rooms/PrivateMeetupData.h"

namespace zevrin::rooms {

/// The private meetup that the user has come for, from his arrival to its end: tells the scene
/// whether it is open, when it opens, and how long it still is. Where he wishes to go next, which
/// ZevPrivateMeetupConfig knows, changes nothing here.
class PrivateMeetupStatusCheck : public engine::Component {
 public:
  bool isCheckOnAwake = false;

  engine::Event<std::string> OnAlreadyEnded;  // when it ended, for people
  engine::Event<std::string> OnStartSoon;     // when it opens
  engine::Event<> OnAvailable;
  engine::Event<bool> OnClosed;         // whether he is there too early or too late, and alone
  engine::Event<bool> OnUnanswered;     // whether it asks in vain what meetup that is; it goes on
  engine::Event<double> OnTimerUpdate;  // the seconds that are left, each frame
  engine::Event<std::string> OnFinished;
  engine::Event<std::string> OnMeetupLink;  // to it on the web

  /// Does nothing where there is no meetup.
  void CheckMeetup();
  /// For any component to run.
  engine::Routine Check_Routine();
  /// The one that he is in; none before it opens and after its end.
  const PrivateMeetupData* Meetup() const { return stage_ == Stage::Open ? &meetup_ : nullptr; }
  /// It waits no longer for the meetup's beginning or end. Switching it off only pauses that.
  void StopWatching() { stage_ = Stage::None; }

  /// For developers: a meetup in this scene that opens in a minute, for a minute.
  void TestMeetup();

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  enum class Stage { None, Soon, Open };

  engine::Routine LookUp(std::string id);
  engine::Routine LookAgain();
  void Open();
  void TellEnd(engine::Event<std::string>& event, engine::DateTime end);

  Stage stage_ = Stage::None;
  PrivateMeetupData meetup_;
  engine::DateTime nextLook_;
};
BOOST_DESCRIBE_STRUCT(PrivateMeetupStatusCheck, (),
                      (isCheckOnAwake, OnAlreadyEnded, OnStartSoon, OnAvailable, OnClosed,
                       OnUnanswered, OnTimerUpdate, OnFinished, OnMeetupLink, CheckMeetup,
                       StopWatching, TestMeetup))

}  // namespace zevrin::rooms
