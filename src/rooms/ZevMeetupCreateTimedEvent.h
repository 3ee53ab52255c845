#pragma once
#include "rooms/Meetup.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::rooms {

/// Asks the backend to make a meetup in a space.
class ZevMeetupCreateTimedEvent : public session::BaseZevApiPostRequest<MeetupResponse> {
 public:
  std::string locationName;
  bool isRenewal = false;  // nobody has just asked for it, so nobody is told that it has failed

  void SetLocationName(const std::string& name) { locationName = name; }

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/events/createTimedEvent"); }
  engine::WebForm CreateForm() override { return {{"prefix", locationName}}; }
  bool TellsFailure() const override { return !isRenewal; }
  bool IsLostWithAnswer() const override { return true; }
  session::Outcome Judge(const engine::WebRequest& request) const override {
    auto judged = session::BaseZevApiPostRequest<MeetupResponse>::Judge(request);
    const auto answer = engine::FromJson<MeetupResponse>(session::ObjectIn(request));
    if (judged.IsDone() && answer.data.name.empty()) {
      judged.Overrule(session::Outcome::Unknown, "The meetup has no name");
    }
    return judged;
  }
};
BOOST_DESCRIBE_STRUCT(ZevMeetupCreateTimedEvent, (session::BaseZevApiPostRequest<MeetupResponse>),
                      (locationName, SetLocationName))

}  // namespace zevrin::rooms
