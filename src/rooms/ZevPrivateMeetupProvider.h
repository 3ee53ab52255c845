#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"
#include "rooms/ZevMeetupDateCheck.h"

namespace zevrin::rooms {

/// Looks a private meetup up at the backend and makes it the one that the user is on his way to. It
/// does so as well when somebody else asks its date check, but its events tell only of its own
/// requests: he may be there already.
class ZevPrivateMeetupProvider : public engine::Component {
 public:
  static constexpr char meetupSceneSeparator = '_';

  engine::Event<> OnMeetupRequestProvided;
  engine::Event<> OnMeetupRequestNotRecieved;
  engine::Ref<ZevMeetupDateCheck> meetupDateCheck;
  std::string defaultMeetupName;

  void RequestMeetup(const std::string& meetupId);
  void RequestMeetupByDefaultName() { RequestMeetup(defaultMeetupName); }
  void OnMeetupReceived(const Meetup& meetup);

  // For developers.
  void RequestMeetupByDefaultNameEditor() { RequestMeetupByDefaultName(); }
  void RequestMeetupByBackEnd();

 protected:
  void WhenEnabled() override { Subscribe(); }
  void WhenDisabled() override;

 private:
  void Subscribe();

  bool subscribed_ = false;
  bool isAwaited_ = false;  // a meetup that was requested here
};
BOOST_DESCRIBE_STRUCT(ZevPrivateMeetupProvider, (),
                      (OnMeetupRequestProvided, OnMeetupRequestNotRecieved, meetupDateCheck,
                       defaultMeetupName, RequestMeetup, RequestMeetupByDefaultName,
                       RequestMeetupByDefaultNameEditor, RequestMeetupByBackEnd))

}  // namespace zevrin::rooms
