#pragma once
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "rooms/Meetup.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::app {

using MeetupsResponse = session::ZevResponse<std::vector<rooms::Meetup>>;

/// Lists the meetups that the user has rented or is invited to and that aren't over, a button for
/// each. It asks for them when it is enabled; only a small world has such a list.
class OwnMeetups : public session::BaseZevApiBearerGetRequest<MeetupsResponse> {
 public:
  engine::Ref<engine::Button> row;      // to copy, beside itself; it has a label below it
  engine::Event<bool> OnListed;         // whether there are any
  engine::Event<std::string> OnChosen;  // the link

  /// Lists the meetup from now on, also when it was made on the spot.
  void Keep(const std::string& nameOrLink);

 protected:
  void WhenEnabled() override;
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/events/mine"); }
  void OnSuccessCallback(const MeetupsResponse& response) override;

 private:
  engine::Routine KeepMeetup(std::string meetup);
  void AddRow(const rooms::Meetup& meetup);

  std::vector<engine::Ref<engine::SceneObject>> rows_;
};
BOOST_DESCRIBE_STRUCT(OwnMeetups, (session::BaseZevApiBearerGetRequest<MeetupsResponse>),
                      (row, OnListed, OnChosen, Keep))

}  // namespace zevrin::app
