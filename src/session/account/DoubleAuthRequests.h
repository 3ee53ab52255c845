#pragma once
#include "session/BaseZevApiRequest.h"

// The second factor: a code from an authenticator, which the backend asks for besides the password.
// Signing in with one is ZevLogin's work.

namespace zevrin::session::account {

using DoubleAuthCheckResponse = ZevResponse<bool>;

/// Asks whether it is on.
class DoubleAuthCheckApiRequest : public BaseZevApiBearerPostRequest<DoubleAuthCheckResponse> {
 public:
  static constexpr auto kPath = "/api/v1/2fa/check";

 protected:
  std::string CreateUrl() override { return ApiUrl(kPath); }
  engine::WebForm CreateForm() override {
    engine::LogInfo("Double Auth Check ApiRequest Created", this);
    return {};
  }
  bool JustAsks() const override { return true; }
};
BOOST_DESCRIBE_STRUCT(DoubleAuthCheckApiRequest,
                      (BaseZevApiBearerPostRequest<DoubleAuthCheckResponse>), ())

struct InitData {
  std::string secret;  // as it is typed into an authenticator
  std::string qr;      // link to a picture of it
};
BOOST_DESCRIBE_STRUCT(InitData, (), (secret, qr))

struct DoubleAuthInitResponse : ZevResponse<InitData> {
  static constexpr bool isSecret = true;
};
BOOST_DESCRIBE_STRUCT(DoubleAuthInitResponse, (ZevResponse<InitData>), ())

/// Asks for a new secret to share with an authenticator.
class DoubleAuthInitRequest : public BaseZevApiBearerPostRequest<DoubleAuthInitResponse> {
 protected:
  bool IsLostWithAnswer() const override { return true; }
  std::string CreateUrl() override { return ApiUrl("/api/v1/2fa/init"); }
  engine::WebForm CreateForm() override {
    engine::LogInfo("DoubleAuth Init", this);
    return {};
  }
};
BOOST_DESCRIBE_STRUCT(DoubleAuthInitRequest, (BaseZevApiBearerPostRequest<DoubleAuthInitResponse>),
                      ())

struct OnData {
  std::string result;  // "Ok" when it has been done
};
BOOST_DESCRIBE_STRUCT(OnData, (), (result))
using DoubleAuthOnResponse = ZevResponse<OnData>;
using DoubleAuthOffResponse = ZevResponse<OnData>;

/// Turns it on or off. Why the backend refuses that is told by the screen, while it is open.
class DoubleAuthSwitchRequest : public BaseZevApiBearerPostRequest<DoubleAuthOnResponse> {
 public:
  std::string Code;

  void SetCode(const std::string& code) { Code = code; }
  /// It is as he wants it already, so the backend has refused to do it again.
  void TakeAsDone();

 protected:
  void OnSuccessCallback(const DoubleAuthOnResponse& response) override;
  bool TellsFailure() const override {
    return outcome().kind != Outcome::Refused || !IsActiveAndEnabled();
  }
  const char* RefusalKey() const override { return ui::AppConstants::InvalidKey; }
};
BOOST_DESCRIBE_STRUCT(DoubleAuthSwitchRequest, (BaseZevApiBearerPostRequest<DoubleAuthOnResponse>),
                      (Code, SetCode))

/// Turns it on, with the new secret and a code made of it. The backend judges the code.
class DoubleAuthOnRequest : public DoubleAuthSwitchRequest {
 public:
  std::string Secret;
  std::string QR;

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/2fa/on"); }
  engine::WebForm CreateForm() override {
    engine::LogInfo("DoubleAuth On", this);
    return {{"code", Code}, {"secret", Secret}, {"qr", QR}};
  }
  const char* SuccessKey() const override { return ui::AppConstants::DoubleAuthOnKey; }
};
BOOST_DESCRIBE_STRUCT(DoubleAuthOnRequest, (DoubleAuthSwitchRequest), (Secret, QR))

class DoubleAuthOffRequest : public DoubleAuthSwitchRequest {
 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/2fa/off"); }
  engine::WebForm CreateForm() override {
    engine::LogInfo("DoubleAuth Off", this);
    return {{"code", Code}};
  }
  const char* SuccessKey() const override { return ui::AppConstants::DoubleAuthOffKey; }
};
BOOST_DESCRIBE_STRUCT(DoubleAuthOffRequest, (DoubleAuthSwitchRequest), ())

}  // namespace zevrin::session::account
