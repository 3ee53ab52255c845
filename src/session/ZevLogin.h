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
///
/// The latest wish counts: each way to sign in quietly ends what is still under way of any other.
/// The wish goes through these steps:
///
///   step            goes on to      when
///   None            Asking          he gives a password, a headset's code or another proof; who
///                                   was about to come in by a saved token isn't awaited any more
///                   Trying          he brings a token that may be worth nothing
///   Asking          None            he has a token, or it has failed
///                   FactorNeeded    the backend wants his second factor as well
///   FactorNeeded    CheckingFactor  he has typed it
///   CheckingFactor  None            he has a token, or the answer is lost: he begins again, since
///                                   what he has shown may be used up
///                   FactorNeeded    it is wrong
///   Trying          None            it is known whose the token is
///
/// Whoever is signed in stays so until the backend has said whose a new token is; if it is somebody
/// else's, he is signed out first.
class ZevLogin : public engine::Component {
 public:
  inline static engine::Ref<ZevLogin> instance;

  engine::Event<std::string> OnTokenReceived;
  engine::Event<> OnLogOutComplete;
  engine::Event<int> OnProfileIDReceived;  // the id of whoever is signed in
  engine::Event<> OnLoginFailed;
  engine::Event<> OnNewWish;  // whoever helps somebody to sign in otherwise gives up
  engine::Event<> OnGivenUp;  // whoever has a token, but no profile yet, isn't awaited any more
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

  void SetLogin(const std::string& login);
  void SetPassword(const std::string& password);
  void SetDriver(const std::string& driver);  // one of Constants
  void SetToken(const std::string& token) { token_ = token; }
  void SetLoginCode(const std::string& code);
  const std::string& Driver() const { return driver_; }
  const std::string& Token() const { return token_; }

  void AttemptLogin();
  void ServiceLoginToken(const std::string& driver, const std::string& token);
  void OnRightToken(const std::string& token);
  /// The same with one that may be worth nothing: all stays as it is until a profile has come.
  /// Without a driver the one that is chosen by then counts.
  void TryToken(const std::string& token, const std::string& driver = "");
  bool IsTryingToken() const { return step_ == Step::Trying; }
  /// For whoever asks elsewhere whose a proof is: before, and after he has asked in vain.
  void BeginToTry();
  void GoOnWithoutIt();
  /// Whether an answer to the latest wish is awaited.
  bool IsSigningIn() const { return step_ != Step::None && step_ != Step::FactorNeeded; }
  void GetProfile();
  /// If the backend has turned his request down as a stranger's, looks whether he must sign in
  /// again, which is told. Likewise if it has heard him although he was told that.
  static void DoubtToken(const engine::WebRequest& request);

  /// Whoever has just sent the wish tells the person himself why it fails.
  void LeaveTellingToSender() { isToldBySender_ = true; }
  bool IsToldBySender() const { return isToldBySender_; }
  void EndEarlierWishes();
  /// He isn't the one who was about to be signed in. Who is signed in stays so.
  void GiveUp();

  void RestoreLoginCredentials();
  void SaveLoginCredentials();
  void SaveReferralId(const std::string& id);

  /// The session has ended: forgets who was here.
  void OnZevTokenReset();

  bool IsWaitingForGetProfileResponse() const {
    return getProfileRequest && getProfileRequest->IsBusy();
  }
  bool IsRestoredSavedCredentials() const { return isRestored_; }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  enum class Step { None, Asking, FactorNeeded, CheckingFactor, Trying };

  template <class Change>
  void ChangeListeners(Change change);

  void Accept(const std::string& token);
  engine::Routine Try(std::string token, std::string driver);
  void BeginToAsk();
  void OnLoginSuccess(const LoginResponse& response);
  void OnLoginError();
  void OnLoginServiceSend();
  void OnLoginServiceError();
  void OnRegisterSend();
  void OnRegisterError() { step_ = Step::None; }
  void OnRegisterSuccess(const LoginResponse& response);
  void OnGetProfileSuccess(const ProfileResponse& response);
  /// Who brought the person here. It was kept as "partner/code", or as the code alone.
  struct Referrer {
    std::string partner, code;
  };
  Referrer Referral() const;
  void TellWhoBroughtHim();
  void OnReferralSuccess(const ReferralResponse& response);
  void OnReferralError(engine::WebResult result, const std::string& error);
  bool IsSecondFactor() const;
  engine::Routine LoginByCode(std::string code);
  void ForgetPerson();

  Step step_ = Step::None;
  engine::RunningRoutine running_;  // of LoginByCode() or Try()
  std::string driver_, token_;
  std::string loginCode_;  // until it is sent
  bool isRestored_ = false;
  bool isToldBySender_ = false;  // of the latest wish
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
