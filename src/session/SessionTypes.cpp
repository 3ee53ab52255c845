#include "session/SessionTypes.h"

#include "engine/scene/ForSpaces.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/AuthLabels.h"
#include "session/BaseZevApiFakeRequest.h"
#include "session/HostActions.h"
#include "session/ProfileGates.h"
#include "session/WebViewHandler.h"
#include "session/WebViewWrapper.h"
#include "session/ZevAutoLogin.h"
#include "session/ZevConfig.h"
#include "session/ZevConfigBridge.h"
#include "session/ZevCore.h"
#include "session/ZevForgotPassword.h"
#include "session/ZevLogin.h"
#include "session/ZevLoginNotify.h"

namespace zevrin::session {

using engine::Types;

namespace {

void RegisterRequests() {
  Types::Add<GetProfileApiRequest>();
  Types::Add<PatchProfileApiRequest>();
  Types::Add<LanguageGetApiRequest>();
  Types::Add<LanguagePostApiRequest>();
  Types::Add<LoginApiRequest>();
  Types::Add<LoginServiceApiRequest>();
  Types::Add<RegisterApiRequest>();
  Types::Add<ForgotPasswordApiRequest>();
  Types::Add<AuthExistsApiRequest>();
  Types::Add<AuthSignRequest>();
  Types::Add<ReferralRegisterApiRequest>();
  Types::Add<BaseZevApiFakeRequest>();
  Types::Add<AbstractZevAPIRequest>();
}

void RegisterAuthPopUp() {
  Types::Add<AuthPopUp>()
      .Method<static_cast<void (AuthPopUp::*)(bool)>(&AuthPopUp::SetPanel)>("SetPanel")
      .Method<&AuthPopUp::SetEmail>("Email");
  Types::Add<AuthPopUpCall>();
  Types::Add<EmailAuthLabel>();
  Types::Add<PasswordAuthLabel>();
  Types::Add<RegisterPasswordAuthLabel>();
  Types::Add<PasswordRecoverAuthLabel>();
  Types::Add<PasswordPromptUI>();
  Types::Add<PasswordRevealHelper>();
}

}  // namespace

void RegisterSessionTypes() {
  Types::Add<PrivilegesCheckApiRequest>();
  Types::Add<WebViewObject>();
  Types::Add<WebViewWrapper>();
  Types::Add<WebViewExample>();
  Types::Add<ZevWebGLHelper>();

  RegisterRequests();
  Types::Add<EnvironmentConfig>();
  Types::Add<EnvironmentSetter>();
  Types::Add<ZevCore>();
  Types::Add<ZevConfig>();
  Types::Add<ZevConfigHelper>();
  Types::Add<ZevConfigBridge>();
  Types::Add<ZevLogin>();
  Types::Add<ZevAutoLogin>();
  Types::Add<ZevForgotPassword>();
  Types::Add<ZevLoginNotify>();
  Types::Add<ZevSceneManager>();
  RegisterAuthPopUp();

  // What a scene may depend on.
  const engine::ForSpaces rest;
  Types::Add<WebViewHandler>();
  Types::Add<ZevConfigProfiile>();
  Types::Add<ZevProfileCheck>();
  Types::Add<ZevHasProfileBehaviour>();
  Types::Add<EmailRightsChecker>();
}

}  // namespace zevrin::session
