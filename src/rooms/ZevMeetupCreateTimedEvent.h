#pragma once
#include "rooms/Meetup.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::rooms {

/// Asks the backend to make a meetup in a space.
class ZevMeetupCreateTimedEvent : public session::BaseZevApiPostRequest<MeetupResponse> {
 public:
  std::string locationName;

  void SetLocationName(const std::string& name) { locationName = name; }

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/events/createTimedEvent"); }
  engine::WebForm CreateForm() override { return {{"prefix", locationName}}; }
};
BOOST_DESCRIBE_STRUCT(ZevMeetupCreateTimedEvent, (session::BaseZevApiPostRequest<MeetupResponse>),
                      (locationName, SetLocationName))

}  // namespace zevrin::rooms
