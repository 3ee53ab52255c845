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

  /// The same for a routine, which sends it itself. The answer is none if there was none.
  static engine::WebRequest Look();
  static std::optional<bool> IsOn(const engine::WebRequest& look);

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

/// Turns it on or off. If the answer is lost, or the backend refuses, it may be so already: this
/// looks before anybody is told.
class DoubleAuthSwitchRequest : public BaseZevApiBearerPostRequest<DoubleAuthOnResponse> {
 public:
  std::string Code;

  void SetCode(const std::string& code) { Code = code; }

 protected:
  /// Whether it is as he wants it. How it is isn't known if nobody has answered that either.
  virtual bool IsDone(Outcome::Kind answer, std::optional<bool> isOn) = 0;

  engine::Routine Clarify(engine::WebRequest request) override;
  Outcome Judge(const engine::WebRequest& request) const override;
  void OnSuccessCallback(const DoubleAuthOnResponse& response) override;
  const char* RefusalKey() const override { return ui::AppConstants::InvalidKey; }

 private:
  bool isDone_ = false;  // whatever the answer says
};
BOOST_DESCRIBE_STRUCT(DoubleAuthSwitchRequest, (BaseZevApiBearerPostRequest<DoubleAuthOnResponse>),
                      (Code, SetCode))

/// Turns it on, with the new secret and a code made of it. The backend judges the code.
class DoubleAuthOnRequest : public DoubleAuthSwitchRequest {
 public:
  std::string Secret;
  std::string QR;

  /// Whether the backend may have taken the secret. Whoever were shown another one then would keep
  /// that, and never get in again.
  bool IsSecretInDoubt() const { return IsBusy() || (!Secret.empty() && Secret == unanswered_); }
  /// It is on, as somebody has found out otherwise.
  void TakeAsDone();

 protected:
  bool IsDone(Outcome::Kind answer, std::optional<bool> isOn) override;
  void OnSuccessCallback(const DoubleAuthOnResponse& response) override;
  std::string CreateUrl() override { return ApiUrl("/api/v1/2fa/on"); }
  engine::WebForm CreateForm() override;
  const char* SuccessKey() const override {
    return isOtherOn_ ? nullptr : ui::AppConstants::DoubleAuthOnKey;
  }

 private:
  std::string unanswered_;  // the secret that was sent last without an answer
  bool isOtherOn_ = false;  // it was turned on with another one, which he has been told
};
BOOST_DESCRIBE_STRUCT(DoubleAuthOnRequest, (DoubleAuthSwitchRequest), (Secret, QR))

class DoubleAuthOffRequest : public DoubleAuthSwitchRequest {
 protected:
  bool IsDone(Outcome::Kind, std::optional<bool> isOn) override { return isOn == false; }
  std::string CreateUrl() override { return ApiUrl("/api/v1/2fa/off"); }
  engine::WebForm CreateForm() override {
    engine::LogInfo("DoubleAuth Off", this);
    return {{"code", Code}};
  }
  const char* SuccessKey() const override { return ui::AppConstants::DoubleAuthOffKey; }
};
BOOST_DESCRIBE_STRUCT(DoubleAuthOffRequest, (DoubleAuthSwitchRequest), ())

}  // namespace zevrin::session::account
