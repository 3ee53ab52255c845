/*
 * Turns a password, a code, a service's proof or a registration into a token and, later, a
 * profile. Requests report through the listeners set in ChangeListeners(); a token ends in
 * OnRightToken(), which accepts it at once when nobody is signed in and otherwise has Try() fetch
 * its profile first. Accept() saves it and raises OnTokenReceived; the profile that GetProfile()
 * brings is handled in OnGetProfileSuccess(). step_, running_ and isToldBySender_ belong to the
 * latest wish, so a new one begins with EndEarlierWishes(), which resets them.
 */
#include "session/ZevLogin.h"

#include "engine/platform/Preferences.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Asker.h"
#include "session/Outcome.h"
#include "session/PlainRequests.h"
#include "session/Toast.h"
#include "session/ZevAutoLogin.h"
#include "session/ZevConfig.h"
#include "session/ZevLoginNotify.h"
#include "ui/AppConstants.h"

namespace zevrin::session {

using engine::Format;
using engine::LogInfo;
using engine::LogWarning;

namespace {

const std::string kClass = engine::FullNameOf(typeid(ZevLogin));

struct VerificationResponseData {
  std::string token;
};
BOOST_DESCRIBE_STRUCT(VerificationResponseData, (), (token))
using VerificationResponse = ZevResponse<VerificationResponseData>;

}  // namespace

void ZevLogin::WhenCreated() {
  // The first one stays, unless a later one has cantBeDestroyed, which then takes over instance
  // without removing the earlier.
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

// One list serves adding and removing, so the two can't drift apart. The change is a generic
// lambda because the events carry different arguments. A request that is null is skipped.
template <class Change>
void ZevLogin::ChangeListeners(Change change) {
  if (getProfileRequest) {
    change(getProfileRequest->onSuccess, &ZevLogin::OnGetProfileSuccess);
  }
  if (loginRequest) {
    change(loginRequest->onSend, &ZevLogin::BeginToAsk);
    change(loginRequest->onError, &ZevLogin::OnLoginError);
    change(loginRequest->onSuccess, &ZevLogin::OnLoginSuccess);
  }
  if (loginServiceRequest) {
    change(loginServiceRequest->onSend, &ZevLogin::OnLoginServiceSend);
    change(loginServiceRequest->onError, &ZevLogin::OnLoginServiceError);
    change(loginServiceRequest->onSuccess, &ZevLogin::OnLoginSuccess);
  }
  if (registerRequest) {
    change(registerRequest->onSend, &ZevLogin::OnRegisterSend);
    change(registerRequest->onError, &ZevLogin::OnRegisterError);
    change(registerRequest->onSuccess, &ZevLogin::OnRegisterSuccess);
  }
  if (referralRequest) {
    change(referralRequest->onError, &ZevLogin::OnReferralError);
    change(referralRequest->onSuccess, &ZevLogin::OnReferralSuccess);
  }
}

void ZevLogin::SetLogin(const std::string& login) {
  LogInfo("[ZevLogin] SetLogin: " + login, this);
  if (loginRequest) loginRequest->Email = login;
}

void ZevLogin::SetPassword(const std::string& password) {
  LogInfo("[ZevLogin] SetPassword", this);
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
  if (!loginCode_.empty()) {
    LogInfo(Format("[{0}] AttemptLogin with loginCode", kClass), this);
    // Comes before the start: it stops running_, which would otherwise be the new routine.
    BeginToAsk();
    running_ = StartRoutine(LoginByCode(std::exchange(loginCode_, {})));
    return;
  }
  // With no password filled in, a second press leaves the running routine alone; sending would
  // reach BeginToAsk() through onSend and stop it.
  const bool isPressedAgain = running_.IsRunning() && loginRequest->Password.empty();
  if (isPressedAgain) return;
  LogInfo(Format("[{0}] AttemptLogin with driver: {1}, login: {2}", kClass, driver_,
                 loginRequest->Email),
          this);
  loginRequest->Send();
}

engine::Routine ZevLogin::LoginByCode(std::string code) {
  engine::WebRequest request("POST", ApiUrl("/api/v1/vr/get-token/"),
                             {{"verification_code", code}});
  LogInfo(Format("[{0}] LoginByCode request sent", kClass), this);
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);

  auto outcome = Outcome::OfRecord(request);
  const auto token = engine::FromJson<VerificationResponse>(ObjectIn(request)).data.token;
  if (outcome.IsDone() && token.empty()) outcome.Overrule(Outcome::Unknown, "bad response");
  if (outcome.IsDone()) {
    LogInfo(Format("[{0}] LoginByCode token received", kClass), this);
    // Must be the last step, since both ways through OnRightToken() stop running_, which is this
    // routine.
    co_return OnRightToken(token);
  }
  NoteFailure(outcome, Format("[{0}] LoginByCode error: {1}", kClass, outcome.error), this);
  step_ = Step::None;
  ShowFailure(outcome, ui::AppConstants::InvalidKey);
  OnLoginFailed.Raise();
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
  // The token is only half the proof here. It waits in loginServiceRequest for the second factor,
  // and FactorNeeded means that no answer is awaited meanwhile.
  step_ = Step::FactorNeeded;
  loginServiceRequest->type = ZevLoginServiceType::codeNtoken;
  loginServiceRequest->Driver = Constants::DRIVER_GOOGLE2fa;
  loginServiceRequest->Token = token;
  dooubleAuthConfirm->SetActive(true);
}

// Also clears isToldBySender_, so LeaveTellingToSender() has effect only after the wish has been
// sent. A profile request is stopped only while nobody is signed in; for somebody who is, it
// merely refreshes and may finish.
void ZevLogin::EndEarlierWishes() {
  step_ = Step::None;
  isToldBySender_ = false;
  running_.Stop();
  if (loginRequest) loginRequest->ForceStop();
  if (loginServiceRequest) loginServiceRequest->ForceStop();
  if (registerRequest) registerRequest->ForceStop();
  if (getProfileRequest && !ZevConfig::IsLoggedIn()) getProfileRequest->ForceStop();
  OnNewWish.Raise();
}

void ZevLogin::GiveUp() {
  EndEarlierWishes();
  // A token without a profile belongs to a sign-in that is half done, so it is dropped. Without a
  // token, or with a finished sign-in, there is nothing to drop.
  if (ZevConfig::IsLoggedIn() || !ZevConfig::IsTokenSet()) return;
  ZevConfig::ZevAuthorizationToken.clear();
  Asker::Leave();
  OnGivenUp.Raise();
}

void ZevLogin::BeginToAsk() {
  GiveUp();
  // Set last, because GiveUp() puts it back to None.
  step_ = Step::Asking;
}

void ZevLogin::OnRightToken(const std::string& token) {
  if (ZevConfig::IsLoggedIn()) return TryToken(token);
  EndEarlierWishes();
  Accept(token);
}

void ZevLogin::BeginToTry() {
  EndEarlierWishes();
  step_ = Step::Trying;
}

void ZevLogin::TryToken(const std::string& token, const std::string& driver) {
  BeginToTry();
  running_ = StartRoutine(Try(token, driver));
}

// Asks for the profile with the new token on a request of its own, so the session's token stays
// untouched until the answer is in. Both strings are taken by value, as the routine outlives the
// caller's.
engine::Routine ZevLogin::Try(std::string token, std::string driver) {
  constexpr double kPatience = 40;  // seconds
  engine::WebRequest request("GET", ApiUrl(GetProfileApiRequest::kPath));
  AddBearer(request, token);
  request.SetTimeout(kPatience);
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);

  auto outcome = Outcome::OfRecord(request);
  if (outcome.kind == Outcome::SignedOut) outcome.kind = Outcome::Refused;  // that token, not he
  const auto profile = engine::FromJson<ProfileResponse>(ObjectIn(request));
  step_ = Step::None;
  if (!outcome.IsDone() || !profile.IsComplete()) {
    ShowFailure(outcome, "linkexpired");
    co_return GoOnWithoutIt();
  }
  // Chosen before the reset below: if that comes round to OnZevTokenReset(), ForgetPerson()
  // empties driver_, and SetDriver() puts it back.
  if (driver.empty()) driver = driver_;
  // With user 7 signed in, a token of user 7 just replaces the old one, while a token of user 9
  // resets the session first. The reset also happens when nobody is signed in.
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
  step_ = Step::None;
  if (ZevConfig::IsLoggedIn()) return;
  if (ZevConfig::IsTokenSet()) return GetProfile();
  if (ZevAutoLogin::instance) ZevAutoLogin::instance->SignIn();
}

void ZevLogin::Accept(const std::string& token) {
  if (tokenSaver) tokenSaver->SaveString(token);
  OnTokenReceived.Raise(token);
}

/// Whoever let the person type says himself what went wrong.
void ZevLogin::OnLoginError() {
  NoteFailure(loginRequest->outcome(), "[ZevLogin] Login failed", this);
  step_ = Step::None;
  OnLoginFailed.Raise();
}

bool ZevLogin::IsSecondFactor() const {
  return loginServiceRequest->Driver == Constants::DRIVER_GOOGLE2fa;
}

void ZevLogin::OnLoginServiceSend() {
  if (step_ == Step::CheckingFactor && IsSecondFactor()) return;  // pressed again: it is refused
  BeginToAsk();
  if (IsSecondFactor()) step_ = Step::CheckingFactor;
}

void ZevLogin::OnLoginServiceError() {
  step_ = Step::None;
  if (!IsSecondFactor()) return;
  const auto& outcome = loginServiceRequest->outcome();
  ShowFailure(outcome, ui::AppConstants::InvalidKey);
  // A wrong code can be typed again, so the screen stays. With Unknown the token may be used up,
  // and the screen closes with step_ at None.
  if (outcome.kind != Outcome::Unknown) {
    step_ = Step::FactorNeeded;
  } else {
    dooubleAuthConfirm->SetActive(false);
  }
}

void ZevLogin::OnRegisterSend() {
  BeginToAsk();
  const auto [partner, code] = Referral();
  if (!partner.empty()) registerRequest->Partner = partner;
  if (!code.empty()) registerRequest->Ref = code;
}

void ZevLogin::OnRegisterSuccess(const LoginResponse& response) {
  if (referralSaver) referralSaver->ClearPref();  // the next one may have come by himself
  OnLoginSuccess(response);
}

// Kept as shop/X12 it gives partner shop and code X12; X12 alone gives just the code; of a/b/c the
// c is dropped. With nothing kept it needs Split() to return one empty part.
ZevLogin::Referrer ZevLogin::Referral() const {
  const auto parts =
      engine::Split(referralSaver ? referralSaver->RestoreSavedString() : std::string(), "/");
  if (parts.size() > 1) return {parts[0], parts[1]};
  return {"", parts[0]};
}

/// He has an account already.
void ZevLogin::TellWhoBroughtHim() {
  const auto code = Referral().code;
  if (code.empty() || !referralRequest || referralRequest->IsBusy()) return;
  referralRequest->ReferralId = code;
  referralRequest->Send();
}

void ZevLogin::OnReferralSuccess(const ReferralResponse& response) {
  LogInfo(Format("[ZevLogin] OnReferralSuccess user id:{0}", response.data.id), this);
  if (referralSaver) referralSaver->ClearPref();
}

void ZevLogin::OnReferralError(engine::WebResult result, const std::string& error) {
  LogInfo(Format("[ZevLogin] OnReferralError result:{0} error:{1}", ToText(result), error), this);
  // Only a refusal drops the code; after other failures it stays, and the next profile to arrive
  // has it sent again.
  if (referralSaver && referralRequest->outcome().kind == Outcome::Refused) {
    referralSaver->ClearPref();
  }
}

void ZevLogin::GetProfile() {
  LogInfo("[ZevLogin] GetProfile()", this);
  if (!getProfileRequest) return LogWarning("[ZevLogin] getProfileRequest is null", this);
  getProfileRequest->Send();
}

void ZevLogin::DoubtToken(const engine::WebRequest& request) {
  // Counts as asked when there is no instance, which keeps the last line from using a null one. It
  // also prevents a second profile request while one is under way.
  const bool isAsked =
      !instance || instance->IsTryingToken() || instance->IsWaitingForGetProfileResponse();
  const auto notify = ZevLoginNotify::Instance;
  // A signed request that succeeds after the session was noted as ended hints that the token works
  // again; a new profile would clear that note.
  const bool isKnownAgain =
      request.IsSigned() && HasSucceeded(request) && notify && notify->HasSessionEnded();
  const bool isDoubted = isKnownAgain || Outcome::Of(request).kind == Outcome::SignedOut;
  if (isDoubted && ZevConfig::IsLoggedIn() && !isAsked) instance->GetProfile();
}

void ZevLogin::OnGetProfileSuccess(const ProfileResponse& response) {
  const auto& profile = response.data;
  isToldBySender_ = false;  // that wish has been granted
  // Comes before the events, so that their listeners find the profile in place.
  ZevConfig::SetProfile(profile);
  OnProfileIDReceived.Raise(profile.user_id);
  LogInfo(Format("[ZevLogin] GetProfile Success! ZevConfig.UserProfile user_id: {0}, email: {1}",
                 profile.user_id, profile.email),
          this);
  if (onGetUserProfileSuccess) onGetUserProfileSuccess->Raise();
  TellWhoBroughtHim();
}

void ZevLogin::RestoreLoginCredentials() {
  for (const auto& saver : {driverSaver, loginSaver, passwordSaver, tokenSaver}) {
    if (saver) saver->RestoreSavedString();
  }
  // Judged by the driver alone: the savers' onLoad must have reached SetDriver() by now, and a
  // kept login without a driver doesn't count.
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
  // Somebody who isn't signed in yet has it sent when his profile arrives, or with his
  // registration.
  if (ZevConfig::IsLoggedIn()) TellWhoBroughtHim();
}

void ZevLogin::OnZevTokenReset() {
  // The referral saver is left out: what it holds hasn't been settled with the backend yet.
  for (const auto& saver : {driverSaver, loginSaver, passwordSaver, tokenSaver}) {
    if (saver) saver->ClearPref();
  }
  // Done before the events, so that their listeners find no driver, token or running wish.
  ForgetPerson();
  if (onUserLogOut) onUserLogOut->Raise();
  OnLogOutComplete.Raise();
}

/// Nothing that is still under way may sign him in again.
void ZevLogin::ForgetPerson() {
  driver_ = token_ = loginCode_ = "";
  isRestored_ = false;
  EndEarlierWishes();
  if (loginRequest) loginRequest->Forget();
  if (loginServiceRequest) loginServiceRequest->Forget();
  if (registerRequest) registerRequest->Forget();
}

}  // namespace zevrin::session
