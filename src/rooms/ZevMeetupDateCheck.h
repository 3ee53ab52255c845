#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <string>

#include "engine/scene/Component.h"
#include "rooms/Meetup.h"

namespace zevrin::rooms {

/// Looks meetups up by name and tells whether they are still open.
class AbstractMeetupDateCheck : public engine::Component {
 public:
  std::string defaultMeetupName;

  engine::Event<Meetup> OnMeetupReceived;  // once for each check, also when that failed
  engine::Event<bool> OnMeetupPublicInfo;
  engine::Event<std::string> OnFailed;

  /// The last check found an open one.
  inline static bool IsValidId = false;
  /// The last check was answered. If not, the next one may find what it asked for.
  inline static bool HasAnswer = false;

  virtual void Check() = 0;  // the default one
  virtual void CheckMeetup(const std::string& meetup) = 0;
};
BOOST_DESCRIBE_STRUCT(AbstractMeetupDateCheck, (),
                      (defaultMeetupName, OnMeetupReceived, OnMeetupPublicInfo, OnFailed, Check,
                       CheckMeetup))

/// Asks the backend. "TestRoom" is always open.
class ZevMeetupDateCheck : public AbstractMeetupDateCheck {
 public:
  void SetDefaultMeetupName(const std::string& name) { defaultMeetupName = name; }
  void Check() override { StartRoutine(Check_Routine(defaultMeetupName)); }
  void CheckMeetup(const std::string& meetup) override;

  /// For those who wait for its end. Nobody is told what is no longer wanted when it is known.
  engine::Routine Check_Routine(
      std::string meetup, std::function<bool()> isWanted = [] { return true; });

 private:
  void Judge(const Meetup& found);
};
BOOST_DESCRIBE_STRUCT(ZevMeetupDateCheck, (AbstractMeetupDateCheck), (SetDefaultMeetupName))

}  // namespace zevrin::rooms
