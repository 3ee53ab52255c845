/*
 * Connects two outside proofs of identity to ZevLogin. For a wallet it passes on the text to sign
 * and records the driver. For Oton it trades the page's token for a proof, has ZevLogin sign in
 * with that, and then listens to the shared login request, picking out its own answers by the
 * driver. When Oton's way fails, ZevLogin is told to go on without it.
 */
#include "session/account/OutsideSignIn.h"

#include "engine/text/Format.h"
#include "session/Toast.h"
#include "session/ZevLogin.h"

namespace zevrin::session::account {

using engine::Format;
using engine::LogInfo;
using engine::NameOf;

void ZevWalletConnect::WhenEnabled() {
  authSignRequest->onSuccess.Add(this, &ZevWalletConnect::OnSignSuccess);
  authSignRequest->onError.Add(this, &ZevWalletConnect::OnSignError);
}

void ZevWalletConnect::WhenDisabled() {
  if (!authSignRequest) return;
  authSignRequest->onSuccess.Remove(this, &ZevWalletConnect::OnSignSuccess);
  authSignRequest->onError.Remove(this, &ZevWalletConnect::OnSignError);
}

void ZevWalletConnect::OnSignSuccess(const AuthSignResponse& response) {
  // An empty text gives a wallet nothing to sign, so the driver that is already set stays.
  if (response.data.empty()) return;
  LogInfo("[ZevWalletConnect] OnSignSuccess data:" + response.data, this);
  // Listeners get the text before the driver is set and saved, so they can't count on either yet.
  OnSignValueComes.Raise(response.data);
  ZevLogin::instance->SetDriver(Constants::DRIVER_WALLET_CONNECT);
  ZevLogin::instance->SaveLoginCredentials();
}

void ZevWalletConnect::OnSignError(engine::WebResult result, const std::string& error) {
  LogInfo(Format("[{0}]: Zev Sign Request Error type:{1}! message:{2}", NameOf(typeid(*this)),
                 ToText(result), error),
          this);
}

engine::WebForm OtonApiRequest::CreateForm() {
  // This only warns: the form is returned and sent with the empty values all the same.
  if (app.empty() || token.empty()) {
    engine::LogError(NameOf(typeid(*this)) + " require to set App and Token first!", this);
  }
  return {{"app", app}, {"token", token}};
}

void ZevOton::WhenCreated() {
  // The first one keeps the place; a later one switches itself off and goes, so that a single
  // component answers for Oton.
  if (instance) {
    SetEnabled(false);
    return engine::Destroy(this);
  }
  instance = this;
}

void ZevOton::WhenEnabled() {
  ChangeListeners([this](auto& event, auto method) { event.Add(this, method); });
}

void ZevOton::WhenDisabled() {
  ChangeListeners([this](auto& event, auto method) { event.Remove(this, method); });
}

template <class Change>
void ZevOton::ChangeListeners(Change change) {
  // Adding and removing share this one list, so a listener entered here is also taken off. Either
  // request may be absent.
  if (otonApiRequest) {
    change(otonApiRequest->onSuccess, &ZevOton::OnOtonSuccess);
    change(otonApiRequest->onError, &ZevOton::GoOnWithoutIt);
  }
  if (loginServiceApiRequest) {
    change(loginServiceApiRequest->onSuccess, &ZevOton::OnLoginSuccess);
    change(loginServiceApiRequest->onError, &ZevOton::OnError);
  }
}

void ZevOton::SendOtonRequest(const std::string& app, const std::string& token) {
  auto& login = *ZevLogin::instance;
  login.BeginToTry();
  // Removing first keeps a repeated call from subscribing GiveUp() twice. A new wish then stops
  // the request to Oton.
  login.OnNewWish.Remove(this, &ZevOton::GiveUp);
  login.OnNewWish.Add(this, &ZevOton::GiveUp);
  otonApiRequest->app = app;
  otonApiRequest->token = token;
  otonApiRequest->Send();
}

bool ZevOton::IsOtonRequest() const {
  return loginServiceApiRequest->Driver == Constants::DRIVER_OTON;
}

void ZevOton::OnOtonSuccess(const OtonResponse& response) {
  // The request can succeed and still bring no proof; that is treated as an expired link, and
  // nothing is sent to ZevLogin.
  if (response.data.auth.empty()) {
    ShowToast(ui::NotificationType::Failed, "linkexpired");
    return GoOnWithoutIt();
  }
  LogInfo(Format("[ZevOton] OnOtonSuccess user id:{0}", response.data.id), this);
  ZevLogin::instance->ServiceLoginToken(Constants::DRIVER_OTON, response.data.auth);
}

void ZevOton::OnLoginSuccess(const LoginResponse& response) {
  // The login request serves other drivers, too. Without this check, their tokens would be saved
  // as Oton's.
  if (!IsOtonRequest()) return;
  // Set even if a second factor is still due, while the token and the credentials are saved only
  // when none is.
  ZevLogin::instance->SetDriver(Constants::DRIVER_OTON);
  if (response.data.require_2fa) return;  // that one is no use at the next start
  tokenSaver->SaveString(response.data.token);
  ZevLogin::instance->SaveLoginCredentials();
}

void ZevOton::OnError(engine::WebResult result, const std::string& error) {
  if (!IsOtonRequest()) return;
  LogInfo(Format("[{0}]: Zev Login Request Error type:{1}! message:{2}", NameOf(typeid(*this)),
                 ToText(result), error),
          this);
  ShowFailure(loginServiceApiRequest->outcome(), "linkexpired");
  GoOnWithoutIt();
}

// Also serves as the onError listener of the Oton request, where it makes no use of the result or
// the text.
void ZevOton::GoOnWithoutIt() {
  ZevLogin::instance->GoOnWithoutIt();
}

void OtonAuth::WhenCreated() {
  // Without a link the object is hidden before a click listener is added, and the button isn't
  // looked up.
  if (Environment::Instance().Current().otonLink.empty()) return Owner().SetActive(false);
  if (!button) button = Owner().Get<engine::Button>();
  button->OnClick.Add(this, &OtonAuth::OpenPage);
}

}  // namespace zevrin::session::account
