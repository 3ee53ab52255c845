#pragma once
#include "engine/scene/Types.h"
#include "session/Outcome.h"

namespace zevrin::rooms {

/// On a text beside the forms that lead into a meetup: it says why he doesn't get in. That there is
/// no such meetup is only known if the backend has answered so.
class MeetupRefusal : public engine::Component {
 public:
  /// For who asks the backend about a meetup.
  static void Note(const session::Outcome& outcome);
  /// For who needn't ask.
  static void NoteThatThereIsNone() { reason_ = kMissing; }

 protected:
  void WhenEnabled() override;

 private:
  static constexpr auto kMissing = "missing";

  // Entries of the text's table.
  inline static std::string reason_;  // none: that of the text
  std::string entry_;
};
BOOST_DESCRIBE_STRUCT(MeetupRefusal, (), ())

}  // namespace zevrin::rooms
