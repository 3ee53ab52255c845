#pragma once
#include "session/SignInRequests.h"

// Components by which a scene depends on how far somebody has proved who he is.

namespace zevrin::session::account {

struct RequirementsData {
  bool paid_1 = false;
  bool paid_2 = false;
  double price_1 = 0;
  int price_2 = 0;
  bool kyc = false;  // his identity has been checked
  bool two = false;  // his second factor is on
  std::string url_1;
  std::string url_2;
  int status = 0;  // 0: not verified
};
BOOST_DESCRIBE_STRUCT(RequirementsData, (),
                      (paid_1, paid_2, price_1, price_2, kyc, two, url_1, url_2, status))
using RequirementsResponse = ZevResponse<RequirementsData>;

/// Asks what he has done of all that it takes to be verified.
class GetRequirementsRequest : public BaseZevApiBearerGetRequest<RequirementsResponse> {
 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/verified/requirments"); }
  bool CanBeSent(std::string& reasonAgainst) const override;
};
BOOST_DESCRIBE_STRUCT(GetRequirementsRequest, (BaseZevApiBearerGetRequest<RequirementsResponse>),
                      ())

/// Says whether he has done all of it, whenever the scene has sent the request.
class ZevVerification : public engine::Component {
 public:
  engine::Ref<GetRequirementsRequest> requirementsRequest;
  engine::Event<bool> OnVerfified;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnSuccess(const RequirementsResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevVerification, (), (requirementsRequest, OnVerfified))

/// Asks whether the partner has checked his identity, by the e-mail address of his profile.
class ZevKycVerify : public BaseZevApiGetRequest<AuthExistsResponse> {
 public:
  engine::Event<> SuccessKyc;
  engine::Event<> OnNoKyc;

 protected:
  std::string CreateUrl() override;
  void OnSuccessCallback(const AuthExistsResponse& response) override;
};
BOOST_DESCRIBE_STRUCT(ZevKycVerify, (BaseZevApiGetRequest<AuthExistsResponse>),
                      (SuccessKyc, OnNoKyc))

/// Looks whether his profile says that his identity has been checked.
class KycChecker : public engine::Component {
 public:
  engine::Event<> OnKycTrue;

  void CheckKyc();
};
BOOST_DESCRIBE_STRUCT(KycChecker, (), (OnKycTrue, CheckKyc))

}  // namespace zevrin::session::account
