#pragma once
#include "engine/scene/Types.h"
#include "session/Outcome.h"

namespace zevrin::rooms {

/// On a text beside the forms that lead into a meetup: it says why he doesn't get in. That there is
/// no such meetup is only known if the backend has answered.
class MeetupRefusal : public engine::Component {
 public:
  /// For who asks the backend about a meetup.
  static void Note(const session::Outcome& outcome) {
    isUnknown_ = outcome.kind == session::Outcome::Unknown;
  }

 protected:
  void WhenEnabled() override;

 private:
  inline static bool isUnknown_ = false;
  std::string entry_;  // what the text says otherwise
};
BOOST_DESCRIBE_STRUCT(MeetupRefusal, (), ())

}  // namespace zevrin::rooms
