#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"
#include "rooms/Meetup.h"

namespace zevrin::rooms {

/// Asks the backend whether the user takes part in a meetup, and with which rights; again and again
/// until it answers.
class ZevParticipantsCheck : public engine::Component {
 public:
  bool CheckOnStart = false;
  std::string defaultMeetupName;  // empty: the name of the scene

  // For all who want to know.
  inline static engine::Event<std::string> OnAdminRightsRecieved;
  inline static engine::Event<std::string> OnStreamingRightsRecieved;
  inline static engine::Event<> OnSuccess;
  inline static engine::Event<std::string> OnFailed;

  void SetDefaultMeetupName(const std::string& name) { defaultMeetupName = name; }
  void Check();
  /// An answer for another meetup that is still to come doesn't count any more.
  void CheckMeetup(const std::string& meetup);

 protected:
  void WhenStarted() override;

 private:
  engine::Routine CheckRoutine(std::string meetup);
  void Take(const ParticipationRights& answer, const std::string& whose);

  engine::RunningRoutine checking_;
};
BOOST_DESCRIBE_STRUCT(ZevParticipantsCheck, (),
                      (CheckOnStart, defaultMeetupName, SetDefaultMeetupName, Check, CheckMeetup))

}  // namespace zevrin::rooms
