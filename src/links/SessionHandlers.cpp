/*
 * Hands what a link carries to the login, the content settings or the scene's events.
 * ReferralHandler and OtonHandler keep something for the map callback and clear it as they use it,
 * so that one link acts once; the others act as soon as the link comes.
 */
#include "links/SessionHandlers.h"

#include "content/AddressablesConfig.h"
#include "content/AddressablesLoadPathObject.h"
#include "engine/platform/Application.h"
#include "engine/platform/Preferences.h"
#include "engine/text/Texts.h"
#include "links/MapEntry.h"
#include "session/AuthPopUp.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"
#include "session/account/OutsideSignIn.h"

namespace zevrin::links {

using engine::LogInfo;
using session::ZevLogin;

void ReferralHandler::HandleDeepLink(const std::string& parameters) {
  if (parameters.empty()) return;
  ZevLogin::instance->SaveReferralId(parameters);
  isNew_ = true;
  ActIfOnMap();
}

void ReferralHandler::OnZevMapSceneCallback() {
  // The exchange stands first, so the mark is used up even when the pop-up is switched off.
  if (!std::exchange(isNew_, false) || !isShowAuthPopUp) return;
  forceHideStarterPopUps->Set(true);
  if (IsStranger()) authPopUpCall->AuthPopUpEnableCall();
}

void OtonHandler::HandleDeepLink(const std::string& parameters) {
  // Only the position counts, not the name: "a=1&b=xyz" gives "xyz".
  const auto lastPair = engine::Split(engine::Split(parameters, "&").back(), "=");
  if (lastPair.size() < 2) return;
  token_ = lastPair[1];
  auto& signedOut = ZevLogin::instance->OnLogOutComplete;
  // Removed first, so a second link doesn't subscribe twice. Forget keeps a waiting token from
  // signing in after a sign-out.
  signedOut.Remove(this, &OtonHandler::Forget);
  signedOut.Add(this, &OtonHandler::Forget);
  LogInfo("OtonHandler - A token has arrived", this);
  session::ZevConfig::IsLoggedIn() ? ActIfOnMap() : SignIn();
}

void OtonHandler::SignIn() {
  // The map callback comes here without a token too, as on a visit after the request was sent.
  if (token_.empty()) return;
  session::account::ZevOton::instance->SendOtonRequest(app, std::exchange(token_, {}));
  LogInfo("OtonHandler - Login request send", this);
}

void TokenHandler::HandleDeepLink(const std::string& parameters) {
  // A "|" may arrive in its percent-encoded form: "12%7Cab" becomes "12|ab".
  const auto token = engine::Replace(parameters, "%7C", "|");
  if (token.empty()) return;
  ZevLogin::instance->TryToken(token, session::Constants::DRIVER_STANDALONE);
}

void DevSettingsHandler::HandleDeepLink(const std::string& parameters) {
  // The case matters: "true" switches the settings off.
  if (parameters == "TRUE") {
    LogInfo("[DevSettingsHandler] Enabling Debug Mode", this);
    return onDeveloperSettingsEnabled.Raise();
  }
  LogInfo("[DevSettingsHandler] Disabling Debug Mode", this);
  onDeveloperSettingsDisabled.Raise();
}

void AddressablesConfigHandler::HandleDeepLink(const std::string& url) {
  // Without this, opening the same link again would end the program each time.
  if (url == engine::Preferences::Text(content::AddressablesLoadPathObject::BASE_URL_PREF)) return;
  if (!url.empty() && !url.starts_with("https://") && !url.starts_with("http://")) {
    return engine::LogWarning("[SettingsHandler] A link can only name a content host of the web",
                              this);
  }
  LogInfo("[SettingsHandler] AddressablesConfig.SetBaseURL: " + url, this);
  content::AddressablesConfig::SetBaseURL(url);
  // Comes last, once the new host has been handed on.
  engine::Application::Quit();
}

}  // namespace zevrin::links
