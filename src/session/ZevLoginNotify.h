#pragma once

#include "engine/web/WebRequest.h"
#include "ui/Notification.h"

namespace zevrin::session {

struct Outcome;
class ZevForgotPassword;
class ZevLogin;

/// Tells people how things went: whatever code asks for, and by itself how signing in did. The
/// newest one is the one to ask.
class ZevLoginNotify : public engine::Component {
 public:
  inline static engine::Ref<ZevLoginNotify> Instance;

  engine::Ref<ZevLogin> zevLogin;
  engine::Ref<ZevForgotPassword> zevForgotPassword;
  engine::Ref<ui::MapNotifications> notifications;

  // Keys of its own texts, and how long those are seen.
  std::string failKey;
  std::string successKey;
  std::string expiredKey;
  std::string forgotEmailSendKey;
  std::string forgotEmailWrongKey;
  std::string forgotEmailFailedKey;
  std::string authExistsWrongKey;
  float lifetime = 2;

  /// The backend doesn't know any more who is signed in; false when it does again, or nobody is.
  engine::Event<bool> OnSessionEnded;

  void CreateCustomNotification(ui::NotificationType type, const std::string& key, float lifetime);
  void OnServerErrorListener();
  bool HasSessionEnded() const { return hasEnded_; }
  /// See ShowFailure().
  void SayWhyNot(const Outcome& outcome, const std::string& refusedKey);
  /// Whether the backend has a reason of its own not to let somebody in. That what he has typed is
  /// wrong it says by the status 401.
  static bool HasOwnReason(const Outcome& outcome);
  void OnLoginFailedListener() { Say(ui::NotificationType::Failed, failKey); }

  // For the onError of ZevLogin's requests.
  void OnLoginErrorListener();
  void OnRegisterErrorListener();
  void OnProfileErrorListener(engine::WebResult result, const std::string& error);

 protected:
  void WhenCreated() override { Instance = this; }
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  template <class Change>
  void ChangeListeners(Change change);
  void Say(ui::NotificationType type, const std::string& key);

  void OnTokenRecievedListener() { isSigningIn_ = true; }
  void OnProfileSet();
  void SetEnded(bool hasEnded);
  void OnProfileReceived();
  void OnForgotEmailSend() { Say(ui::NotificationType::Success, forgotEmailSendKey); }
  void OnForgotEmailWrong() { Say(ui::NotificationType::Failed, forgotEmailWrongKey); }
  void OnForgotEmailFailed() { Say(ui::NotificationType::Failed, forgotEmailFailedKey); }

  bool isSigningIn_ = false;  // with a token that may turn out to be worth nothing
  bool isToldToSignIn_ = false;
  bool hasEnded_ = false;
};
BOOST_DESCRIBE_STRUCT(ZevLoginNotify, (),
                      (zevLogin, zevForgotPassword, notifications, failKey, successKey, expiredKey,
                       forgotEmailSendKey, forgotEmailWrongKey, forgotEmailFailedKey,
                       authExistsWrongKey, lifetime, OnSessionEnded, CreateCustomNotification,
                       OnServerErrorListener, OnLoginFailedListener, OnLoginErrorListener,
                       OnRegisterErrorListener, OnProfileErrorListener))

}  // namespace zevrin::session
