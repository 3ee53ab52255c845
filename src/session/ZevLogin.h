#pragma once
#include "session/ProfileRequests.h"

namespace zevrin::session {

/// Signs people in and out.
class ZevLogin : public engine::Component {
 public:
  inline static engine::Ref<ZevLogin> instance;

  engine::Ref<GetProfileApiRequest> getProfileRequest;
  engine::Event<int> OnProfileIDReceived;

  /// Fetches the profile of whoever is signed in.
  void GetProfile();
  bool IsWaitingForGetProfileResponse() const { return isWaitingForProfile_; }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnGetProfileSuccess(const ProfileResponse& response);
  void OnGetProfileError() { isWaitingForProfile_ = false; }

  bool isWaitingForProfile_ = false;
};
BOOST_DESCRIBE_STRUCT(ZevLogin, (), (getProfileRequest, OnProfileIDReceived, GetProfile))

}  // namespace zevrin::session
