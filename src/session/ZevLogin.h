#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/SharedVariable.h"
#include "session/ProfileRequests.h"
#include "session/SignInRequests.h"
#include "ui/PlayerPrefsStringSaver.h"

namespace zevrin::session {

/// Signs people in and out, and remembers them for the next start. Screens say who wants to sign in
/// (SetLogin, SetPassword, SetDriver) and call AttemptLogin(). However somebody has proved who he
/// is, his token comes to OnRightToken(), and the scene hands it on to the session.
class ZevLogin : public engine::Component {
 public:
  inline static engine::Ref<ZevLogin> instance;

  engine::Event<std::string> OnTokenReceived;
  engine::Event<> OnLogOutComplete;
  engine::Event<int> OnProfileIDReceived;  // the id of whoever is signed in
  engine::Event<> OnLoginFailed;
  engine::Ref<engine::SharedEvent> onGetUserProfileSuccess;  // for other scenes
  engine::Ref<engine::SharedEvent> onUserLogOut;

  engine::Ref<GetProfileApiRequest> getProfileRequest;
  engine::Ref<LoginApiRequest> loginRequest;
  engine::Ref<LoginServiceApiRequest> loginServiceRequest;
  engine::Ref<RegisterApiRequest> registerRequest;
  engine::Ref<ReferralRegisterApiRequest> referralRequest;
  engine::Ref<engine::SceneObject> dooubleAuthConfirm;  // the screen for the second factor

  // What is kept for the next start. Their onLoad leads back to SetDriver, SetLogin, SetPassword
  // and SetToken.
  engine::Ref<ui::PlayerPrefsStringSaver> driverSaver;
  engine::Ref<ui::PlayerPrefsStringSaver> loginSaver;
  engine::Ref<ui::PlayerPrefsStringSaver> passwordSaver;
  engine::Ref<ui::PlayerPrefsStringSaver> referralSaver;
  engine::Ref<ui::PlayerPrefsStringSaver> tokenSaver;

  bool cantBeDestroyed = false;  // takes the place of one that is there already
  bool IsAuto = false;           // nobody has typed anything

  void SetLogin(const std::string& login);
  void SetPassword(const std::string& password);
  void SetDriver(const std::string& driver);  // one of Constants
  void SetToken(const std::string& token) { token_ = token; }
  void SetLoginCode(const std::string& code);
  const std::string& Login() const { return login_; }
  const std::string& Password() const { return password_; }
  const std::string& Driver() const { return driver_; }
  const std::string& Token() const { return token_; }

  void AttemptLogin();
  void ServiceLoginToken(const std::string& driver, const std::string& token);
  void OnRightToken(const std::string& token);
  void GetProfile();

  void RestoreLoginCredentials();
  void SaveLoginCredentials();
  void SaveReferralId(const std::string& id);

  /// The session has ended: forgets who was here.
  void OnZevTokenReset();

  bool IsWaitingForLoginResponse() const { return isWaitingForLogin_; }
  bool IsWaitingForGetProfileResponse() const { return isWaitingForProfile_; }
  bool IsRestoredSavedCredentials() const { return isRestored_; }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  template <class Change>
  void ChangeListeners(Change change);

  void OnLoginSuccess(const LoginResponse& response);
  void OnLoginError();
  void OnLoginServiceError();
  void OnRegisterSend();
  void OnGetProfileSuccess(const ProfileResponse& response);
  void OnGetProfileError() { isWaitingForProfile_ = false; }
  void OnReferralSuccess(const ReferralResponse& response);
  void OnReferralError(engine::WebResult result, const std::string& error);
  engine::Routine LoginByCode(std::string code);
  void ForgetPerson();

  std::string login_, password_, driver_, token_, loginCode_;
  bool isWaitingForLogin_ = false;
  bool isWaitingForProfile_ = false;
  bool isRestored_ = false;
  engine::RunningRoutine codeLogin_;
};
BOOST_DESCRIBE_STRUCT(ZevLogin, (),
                      (OnTokenReceived, OnLogOutComplete, OnProfileIDReceived, OnLoginFailed,
                       onGetUserProfileSuccess, onUserLogOut, getProfileRequest, loginRequest,
                       loginServiceRequest, registerRequest, referralRequest, dooubleAuthConfirm,
                       driverSaver, loginSaver, passwordSaver, referralSaver, tokenSaver,
                       cantBeDestroyed, SetLogin, SetPassword, SetDriver, SetToken, SetLoginCode,
                       AttemptLogin, ServiceLoginToken, OnRightToken, GetProfile,
                       RestoreLoginCredentials, SaveLoginCredentials, SaveReferralId,
                       OnZevTokenReset))

}  // namespace zevrin::session
