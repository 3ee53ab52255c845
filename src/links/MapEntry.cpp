/*
 * Decides what happens around a visit to the map: one opener survives scene changes, a counter
 * notes the visit, and a pop-up invites strangers. The pop-up asks for a count below 1, so the
 * counter has to come after it where both share a variable.
 */
#include "links/MapEntry.h"

#include "content/AddressableSceneLoader.h"
#include "content/scripting/ScreenVerbs.h"
#include "engine/text/Format.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::links {

using engine::Format;
using engine::LogInfo;
using session::ZevConfig, session::ZevLogin;

// ZevLogin::instance must be there unless somebody is logged in, for only then is it left unread.
bool IsStranger() {
  return !ZevConfig::IsLoggedIn() && !ZevLogin::instance->IsRestoredSavedCredentials();
}

void ZevMapSceneOpener::WhenCreated() {
  // Returns before the assignment, so Instance stays with the first one.
  if (Instance) return engine::Destroy(&Owner());
  Instance = this;
  Owner().KeepAcrossScenes();
}

void ZevMapSceneOpener::OpenZevMapScene() {
  addressableSceneLoader->defaultSceneName = sceneName;
  addressableSceneLoader->LoadDefaultSceneAsync();
}

void MapOpenCounter::WhenCreated() {
  mapOpenCount->Set(mapOpenCount->Get() + 1);
  LogInfo(Format("MapOpenCounter - mapOpenCount:{0} id:{1}", mapOpenCount->Get(),
                 mapOpenCount->Describe()),
          this);
}

void RegisterRewardOpener::ForceCheck() {
  const bool isHeldBack = forceHideStarterPopUps->Get();
  LogInfo(Format("RegisterRewardOpener forceHideStarterPopUps:{0}", isHeldBack), this);
  if (isHeldBack) return;
  // Without these two nobody can tell who is a stranger, so the pop-up stays as it is until the
  // next check.
  if (!ZevConfig::Instance || !ZevLogin::instance) {
    return LogInfo(Format("[RegisterRewardOpener] ZevConfig null:{0} ZevLogin null:{1}",
                          !ZevConfig::Instance, !ZevLogin::instance),
                   this);
  }
  const bool isShown = IsStranger() && isFirstMapSceneOpen();
  // This closes it as well: a later check with a count of 1, or with somebody signed in, hides a
  // pop-up that was open.
  registerRewardPopUp->SetActive(isShown);
  LogInfo(Format("[RegisterRewardOpener] login:{0} map:{1} saves:{2}", ZevConfig::IsLoggedIn(),
                 isFirstMapSceneOpen(), ZevLogin::instance->IsRestoredSavedCredentials()),
          this);
  LogInfo(Format("[RegisterRewardOpener] OnEnable isShow:{0} mapOpenCount:{1} mapOpenCount:{2}",
                 isShown, mapOpenedCount->Get(), mapOpenedCount->Describe()),
          this);
}

void LoginUIPopUp::WhenStarted() {
  // The two are joined as they stand, so the slash between them comes from signInMapUrl.
  signInLinkOpener->url = session::Environment::Instance().Current().mapBaseUrl + signInMapUrl;
}

}  // namespace zevrin::links
