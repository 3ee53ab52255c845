#include "session/ZevLogin.h"

#include "engine/platform/Preferences.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Outcome.h"
#include "session/PlainRequests.h"
#include "session/ZevAutoLogin.h"
#include "session/ZevConfig.h"
#include "session/ZevLoginNotify.h"
#include "ui/AppConstants.h"

namespace zevrin::session {

using engine::Format;
using engine::LogError;
using engine::LogInfo;
using engine::LogWarning;

namespace {

const std::string kClass = engine::FullNameOf(typeid(ZevLogin));

struct VerificationResponseData {
  std::string token;
};
BOOST_DESCRIBE_STRUCT(VerificationResponseData, (), (token))
using VerificationResponse = ZevResponse<VerificationResponseData>;

/// Empty when there is none.
std::string TokenIn(const std::string& body) {
  try {
    return engine::FromJson<VerificationResponse>(engine::ParseJson(body)).data.token;
  } catch (const engine::JsonError&) {
    return "";
  }
}

}  // namespace

void ZevLogin::WhenCreated() {
  if (!instance || cantBeDestroyed) {
    instance = this;
  } else {
    SetEnabled(false);
    engine::Destroy(this);
  }
}

void ZevLogin::WhenEnabled() {
  for (const auto& saver : {driverSaver, loginSaver, passwordSaver, referralSaver, tokenSaver}) {
    if (saver) engine::Preferences::Reserve(saver->preferenceName);
  }
  if (!getProfileRequest) LogWarning("[ZevLogin] OnEnable getProfileRequest is null", this);
  ChangeListeners([this](auto& event, auto method) { event.Add(this, method); });
}

void ZevLogin::WhenDisabled() {
  if (!getProfileRequest) LogWarning("[ZevLogin] getProfileRequest is null", this);
  ChangeListeners([this](auto& event, auto method) { event.Remove(this, method); });
}

template <class Change>
void ZevLogin::ChangeListeners(Change change) {
  if (getProfileRequest) {
    change(getProfileRequest->onError, &ZevLogin::OnGetProfileError);
    change(getProfileRequest->onSuccess, &ZevLogin::OnGetProfileSuccess);
  }
  if (loginRequest) {
    change(loginRequest->onSend, &ZevLogin::EndEarlierWishes);
    change(loginRequest->onError, &ZevLogin::OnLoginError);
    change(loginRequest->onSuccess, &ZevLogin::OnLoginSuccess);
  }
  if (loginServiceRequest) {
    change(loginServiceRequest->onSend, &ZevLogin::EndEarlierWishes);
    change(loginServiceRequest->onError, &ZevLogin::OnLoginServiceError);
    change(loginServiceRequest->onSuccess, &ZevLogin::OnLoginSuccess);
  }
  if (registerRequest) {
    change(registerRequest->onSend, &ZevLogin::OnRegisterSend);
    change(registerRequest->onSuccess, &ZevLogin::OnLoginSuccess);
  }
  if (referralRequest) {
    change(referralRequest->onError, &ZevLogin::OnReferralError);
    change(referralRequest->onSuccess, &ZevLogin::OnReferralSuccess);
  }
}

void ZevLogin::SetLogin(const std::string& login) {
  LogInfo("[ZevLogin] SetLogin: " + login, this);
  login_ = login;
  if (loginRequest) loginRequest->Email = login;
}

void ZevLogin::SetPassword(const std::string& password) {
  LogInfo("[ZevLogin] SetPassword", this);
  password_ = password;
  if (loginRequest) loginRequest->Password = password;
}

void ZevLogin::SetDriver(const std::string& driver) {
  LogInfo("[ZevLogin] SetDriver: " + driver, this);
  driver_ = driver;
  if (loginRequest) loginRequest->Driver = driver;
}

void ZevLogin::SetLoginCode(const std::string& code) {
  LogInfo("[ZevLogin] SetLoginCode", this);
  loginCode_ = code;
}

void ZevLogin::AttemptLogin() {
  const bool isPressedAgain = codeLogin_.IsRunning() && loginCode_.empty() && password_.empty();
  if (isPressedAgain) return;
  if (!loginCode_.empty()) {
    LogInfo(Format("[{0}] AttemptLogin with loginCode", kClass), this);
    EndEarlierWishes();
    codeLogin_ = StartRoutine(LoginByCode(std::exchange(loginCode_, {})));
    return;
  }
  LogInfo(Format("[{0}] AttemptLogin with driver: {1}, login: {2}", kClass, driver_, login_), this);
  IsAuto = false;
  loginRequest->Send();
  isWaitingForLogin_ = true;
}

engine::Routine ZevLogin::LoginByCode(std::string code) {
  engine::WebRequest request("POST", ApiUrl("/api/v1/vr/get-token/"),
                             {{"verification_code", code}});
  LogInfo(Format("[{0}] LoginByCode request sent", kClass), this);
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);

  if (request.Result() != engine::WebResult::Success) {
    LogWarning(Format("[{0}] LoginByCode error: {1}", kClass, request.Error()), this);
    OnLoginFailed.Raise();
  } else if (const auto token = TokenIn(request.Body()); token.empty()) {
    LogWarning(Format("[{0}] LoginByCode bad response", kClass), this);
    OnLoginFailed.Raise();
  } else {
    LogInfo(Format("[{0}] LoginByCode token received", kClass), this);
    OnRightToken(token);
  }
}

void ZevLogin::ServiceLoginToken(const std::string& driver, const std::string& token) {
  loginServiceRequest->Token = token;
  loginServiceRequest->type = ZevLoginServiceType::token;
  loginServiceRequest->Driver = driver;
  loginServiceRequest->Send();
}

void ZevLogin::OnLoginSuccess(const LoginResponse& response) {
  const auto& [token, require_2fa] = response.data;
  if (!require_2fa) return OnRightToken(token);
  loginServiceRequest->type = ZevLoginServiceType::codeNtoken;
  loginServiceRequest->Driver = Constants::DRIVER_GOOGLE2fa;
  loginServiceRequest->Token = token;
  dooubleAuthConfirm->SetActive(true);
}

void ZevLogin::EndEarlierWishes() {
  ++latestWish_;
  codeLogin_.Stop();
  trial_.Stop();
  if (loginRequest) loginRequest->ForceStop();
  if (loginServiceRequest) loginServiceRequest->ForceStop();
  if (registerRequest) registerRequest->ForceStop();
  IsAuto = isWaitingForLogin_ = false;
  if (ZevConfig::IsLoggedIn() || !getProfileRequest) return;
  getProfileRequest->ForceStop();
  isWaitingForProfile_ = false;
}

bool ZevLogin::IsSigningIn() const {
  return trial_.IsRunning() || codeLogin_.IsRunning() || (loginRequest && loginRequest->IsBusy()) ||
         (loginServiceRequest && loginServiceRequest->IsBusy()) ||
         (registerRequest && registerRequest->IsBusy());
}

void ZevLogin::OnRightToken(const std::string& token) {
  if (ZevConfig::IsLoggedIn()) return TryToken(token);
  EndEarlierWishes();
  Accept(token);
}

void ZevLogin::TryToken(const std::string& token, const std::string& driver) {
  EndEarlierWishes();
  trial_ = StartRoutine(Try(token, driver));
}

engine::Routine ZevLogin::Try(std::string token, std::string driver) {
  constexpr double kPatience = 20;  // seconds
  engine::WebRequest request("GET", ApiUrl(GetProfileApiRequest::kPath));
  AddBearer(request, token);
  request.SetTimeout(kPatience);
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);

  const auto outcome = Outcome::OfRecord(request);
  const auto profile = engine::FromJson<ProfileResponse>(ObjectIn(request));
  if (!outcome.IsDone() || !profile.IsComplete()) {
    if (auto* notify = ZevLoginNotify::Instance.Get()) notify->SayWhyNot(outcome, "linkexpired");
    co_return GoOnWithoutIt();
  }
  if (driver.empty()) driver = driver_;
  if (ZevConfig::IsLoggedIn() && ZevConfig::userProfile()->user_id == profile.data.user_id) {
    ZevConfig::ZevAuthorizationToken = token;
  } else if (ZevConfig::Instance) {
    ZevConfig::Instance->ResetToken();
  }
  SetDriver(driver);
  Accept(token);
}

/// At the start a link's token is tried instead of the one that is kept.
void ZevLogin::GoOnWithoutIt() {
  if (ZevConfig::IsLoggedIn()) return;
  if (ZevConfig::IsTokenSet()) return GetProfile();
  if (ZevAutoLogin::instance) ZevAutoLogin::instance->SignIn();
}

void ZevLogin::Accept(const std::string& token) {
  if (tokenSaver) tokenSaver->SaveString(token);
  OnTokenReceived.Raise(token);
  IsAuto = isWaitingForLogin_ = false;
}

void ZevLogin::OnLoginError() {
  LogError("[ZevLogin] Login failed", this);
  // Whoever let the person type says himself what went wrong.
  if (auto* notify = ZevLoginNotify::Instance.Get(); notify && !IsAuto) {
    OnLoginFailed.Remove(notify, &ZevLoginNotify::OnLoginFailedListener);
  }
  OnLoginFailed.Raise();
  IsAuto = isWaitingForLogin_ = false;
}

void ZevLogin::OnLoginServiceError() {
  if (loginServiceRequest->Driver != Constants::DRIVER_GOOGLE2fa) return;
  ZevLoginNotify::Instance->CreateCustomNotification(ui::NotificationType::Failed,
                                                     ui::AppConstants::InvalidKey, 2);
}

/// Who brought the person here was kept as "partner/code", or as the code alone.
void ZevLogin::OnRegisterSend() {
  EndEarlierWishes();
  if (!referralSaver) return;
  const auto parts = engine::Split(referralSaver->RestoreSavedString(), "/");
  if (parts.size() > 1) registerRequest->Partner = parts[0];
  const auto& code = parts[parts.size() > 1 ? 1 : 0];
  if (!code.empty()) registerRequest->Ref = code;
}

void ZevLogin::OnReferralSuccess(const ReferralResponse& response) {
  LogInfo(Format("[ZevLogin] OnReferralSuccess user id:{0}", response.data.id), this);
  if (referralSaver) referralSaver->ClearPref();
}

void ZevLogin::OnReferralError(engine::WebResult result, const std::string& error) {
  LogInfo(Format("[ZevLogin] OnReferralError result:{0} error:{1}", ToText(result), error), this);
}

void ZevLogin::GetProfile() {
  LogInfo("[ZevLogin] GetProfile()", this);
  if (!getProfileRequest) return LogWarning("[ZevLogin] getProfileRequest is null", this);
  getProfileRequest->Send();
  isWaitingForProfile_ = true;
}

void ZevLogin::DoubtToken(const RequestSender& refused) {
  if (!ZevConfig::IsLoggedIn() || isWaitingForProfile_ || &refused == getProfileRequest.Get())
    return;
  GetProfile();
}

void ZevLogin::OnGetProfileSuccess(const ProfileResponse& response) {
  const auto& profile = response.data;
  ZevConfig::SetProfile(profile);
  OnProfileIDReceived.Raise(profile.user_id);
  LogInfo(Format("[ZevLogin] GetProfile Success! ZevConfig.UserProfile user_id: {0}, email: {1}",
                 profile.user_id, profile.email),
          this);
  if (onGetUserProfileSuccess) onGetUserProfileSuccess->Raise();
  isWaitingForProfile_ = false;
}

void ZevLogin::RestoreLoginCredentials() {
  for (const auto& saver : {driverSaver, loginSaver, passwordSaver, tokenSaver}) {
    if (saver) saver->RestoreSavedString();
  }
  isRestored_ = !driver_.empty();
  LogInfo(Format("[ZevLogin] RestoreLoginCredentials IsRestoredSavedCredentials:{0}", isRestored_),
          this);
}

void ZevLogin::SaveLoginCredentials() {
  if (driver_.empty()) {
    return LogInfo("[ZevLogin] Break SaveLoginCredentials - driver IsNullOrEmpty", this);
  }
  if (driver_ == Constants::DRIVER_PASSWORD && tokenSaver) tokenSaver->SaveString(token_);
  if (driverSaver) driverSaver->SaveString(driver_);
}

void ZevLogin::SaveReferralId(const std::string& id) {
  if (referralSaver) referralSaver->SaveString(id);
}

void ZevLogin::OnZevTokenReset() {
  for (const auto& saver : {driverSaver, loginSaver, passwordSaver, tokenSaver}) {
    if (saver) saver->ClearPref();
  }
  ForgetPerson();
  if (onUserLogOut) onUserLogOut->Raise();
  OnLogOutComplete.Raise();
}

/// Nothing that is still under way may sign him in again.
void ZevLogin::ForgetPerson() {
  login_ = password_ = driver_ = token_ = loginCode_ = "";
  isRestored_ = false;
  EndEarlierWishes();
  if (loginRequest) loginRequest->Forget();
  if (loginServiceRequest) loginServiceRequest->Forget();
  if (registerRequest) registerRequest->Forget();
}

}  // namespace zevrin::session
