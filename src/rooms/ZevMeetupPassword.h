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
  engine::Event<std::string> OnFailed;

  void SetPassword(const std::string& password) { defaultPassword = password; }
  void CheckDefaultPassword() { CheckPassword(defaultPassword); }
  void CheckPassword(const std::string& password);
  void CheckPasswordLocal(const std::string& password);

 private:
  engine::Routine CheckRoutine(std::string password);
};
BOOST_DESCRIBE_STRUCT(ZevMeetupPassword, (),
                      (eventName, localPassword, OnSuccess, OnFailed, SetPassword,
                       CheckPasswordLocal))

}  // namespace zevrin::rooms
