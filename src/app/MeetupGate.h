#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "rooms/ZevMeetupPassword.h"

namespace zevrin::app {

/// Stands between a meetup's link and its start. A link is all that it takes, except in a small
/// world, which is known to tell whether a meetup has a password: there the check leads on.
class MeetupGate : public engine::Component {
 public:
  engine::Ref<rooms::ZevMeetupPassword> passwordCheck;
  engine::Event<std::string> OnOpen;  // the meetup

  void Approach(const std::string& meetup);
  void TurnBack();  // there is no such meetup
};
BOOST_DESCRIBE_STRUCT(MeetupGate, (), (passwordCheck, OnOpen, Approach, TurnBack))

}  // namespace zevrin::app
