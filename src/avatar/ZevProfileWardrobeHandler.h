#pragma once
#include "session/ProfileRequests.h"

namespace zevrin::avatar {

/// Shows the name that others see. Who has none gets the beginning of his e-mail address.
class ZevProfileWardrobeHandler : public engine::Component {
 public:
  engine::Event<std::string> OnPublicNameSet;
  engine::Ref<session::GetProfileApiRequest> getProfileApiRequest;
  engine::Ref<session::PatchProfileApiRequest> patchProfileApiRequest;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void SetPublicName(const session::UserProfile& profile);
  void OnProfileSuccess(const session::ProfileResponse& response);
  void OnProfileError(engine::WebResult result, const std::string& error);

  int nameless_ = 0;  // who was last found without a name
  std::string madeUp_;
};
BOOST_DESCRIBE_STRUCT(ZevProfileWardrobeHandler, (),
                      (OnPublicNameSet, getProfileApiRequest, patchProfileApiRequest))

}  // namespace zevrin::avatar
