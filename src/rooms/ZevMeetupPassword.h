#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"

namespace zevrin::rooms {

/// Tells whether somebody knows the password of a meetup.
class ZevMeetupPassword : public engine::Component {
 public:
  std::string eventName;
  std::string localPassword;    // as engine::HashPassword() gives it; empty: the backend knows
  std::string defaultPassword;  // typed so far

  engine::Event<> OnSuccess;
  engine::Event<std::string> OnMeetupOpened;  // the same, with the meetup that was asked about
  engine::Event<std::string> OnFailed;

  void SetPassword(const std::string& password) { defaultPassword = password; }
  void CheckDefaultPassword() { CheckPassword(defaultPassword); }
  /// An answer to an earlier question that is still to come doesn't count any more.
  void CheckPassword(const std::string& password);
  void CheckPasswordLocal(const std::string& password);

 private:
  engine::Routine CheckRoutine(std::string password);
  void Succeed(const std::string& meetup);

  engine::RunningRoutine checking_;
};
BOOST_DESCRIBE_STRUCT(ZevMeetupPassword, (),
                      (eventName, localPassword, OnSuccess, OnMeetupOpened, OnFailed, SetPassword,
                       CheckPasswordLocal))

}  // namespace zevrin::rooms
