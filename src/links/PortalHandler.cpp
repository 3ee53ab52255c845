/*
 * Finds the scene that a link means and loads it, or makes it the default for whoever signs in
 * next. A link and a visit to the map both start LoadScene, which waits for ZevConfig, settles the
 * pop-up and then takes the stored link, if there is one. Follow and FollowId change the session's
 * next scene, plot or meetup while they parse. ForgetScene puts the usual default back.
 */
#include "links/PortalHandler.h"

#include "content/AddressableSceneLoader.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "links/MapEntry.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/AuthPopUp.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::links {

using content::AddressableSceneLoader;
using engine::LogInfo;
using session::ZevConfig, session::ZevLogin;

void PortalHandler::HandleDeepLink(const std::string& parameters) {
  onPortalLinkHandled.Raise();
  // A newer link replaces one that still waits. If several routines wait for ZevConfig, the first
  // to go on takes the link and the others find it empty.
  deepLink_ = parameters;
  StartRoutine(LoadScene());
}

engine::Routine PortalHandler::LoadScene() {
  LogInfo("[PortalHandler] Deeplink portal handler: " + deepLink_, this);
  while (!ZevConfig::Instance) {
    LogInfo("[PortalHandler] LoadScene() - Waiting for ZevConfig instance...", this);
    co_await engine::Delay(1);
  }
  // Comes before the test for a link, because a visit to the map without one settles the pop-up
  // too.
  SettlePopUp();
  if (deepLink_.empty()) co_return;

  const auto scene = Follow(std::exchange(deepLink_, {}));
  if (scene.empty()) co_return;
  if (isSignInNeeded && !ZevConfig::IsLoggedIn()) {
    // After links to A and then B this still holds the default from before A, which is the one to
    // return to.
    if (usualScene_.empty()) usualScene_ = ZevConfig::defaultSceneName;
    ZevConfig::defaultSceneName = scene;
    ZevConfig::isDefaultLinked = true;
    auto& signedOut = ZevLogin::instance->OnLogOutComplete;
    // Removing first keeps a single subscription, however many links come.
    signedOut.Remove(this, &PortalHandler::ForgetScene);
    signedOut.Add(this, &PortalHandler::ForgetScene);
    auto& unavailable = AddressableSceneLoader::OnSceneUnavailableGlobal;
    unavailable.Remove(this, &PortalHandler::ForgetScene);
    unavailable.Add(this, &PortalHandler::ForgetScene);
  } else {
    Owner().Need<AddressableSceneLoader>().LoadSceneAsync(scene);
  }
}

/// The next person has followed no link, and whoever can't get in there may try elsewhere.
void PortalHandler::ForgetScene() {
  // Empty means that no link has changed the default, so there is nothing to put back.
  if (usualScene_.empty()) return;
  ZevConfig::defaultSceneName = std::exchange(usualScene_, {});
  ZevConfig::isDefaultLinked = false;
}

void PortalHandler::SettlePopUp() {
  if (!isShowAuthPopUp || !ZevLogin::instance) return authPopUpCall->AuthPopUpDisableCall();
  // For somebody signed in neither call is made, and the pop-up stays as it is.
  if (IsStranger()) authPopUpCall->AuthPopUpEnableCall();
}

std::string PortalHandler::Follow(const std::string& link) {
  rooms::ZevPrivateMeetupConfig::DisablePrivateRoom();  // that of the link before
  // Needed for its effects too: "Rooftop_123" sets the plot to 123 and returns "Rooftop", which is
  // loaded although the session is then given the whole link.
  const auto scene = FollowId(link);
  const auto pieces = engine::Split(link, "&");
  if (pieces.size() == 1) {
    LogInfo("[PortalHandler] Deeplink room portal detected: " + link, this);
    // The whole link: the session reads from it whose farm is meant.
    ZevConfig::Instance->SetNextSceneName(link);
    return scene.empty() ? ZevConfig::nextSceneName : scene;
  }
  if (pieces[0] != "Merla") return scene;
  ZevConfig::Instance->SetNextSceneName("Merla");
  LogInfo("[PortalHandler] Merla portal detected, loading Merla wardrobe.", this);
  // "Merla&Kid" loads "Wardrobe Merla", any other second piece "Wardrobe"; the next scene is
  // "Merla" for both.
  return pieces[1] == "Kid" ? "Wardrobe Merla" : "Wardrobe";
}

std::string PortalHandler::FollowId(const std::string& link) {
  constexpr std::size_t kShortestMeetupId = 16;
  // The last underscore counts, so "Old_Town_123" is the plot 123 in "Old_Town".
  const auto cut = link.rfind('_');
  if (cut == link.npos) return "";

  const auto scene = link.substr(0, cut), id = link.substr(cut + 1);
  // The length alone decides: "0123456789abcdef" has 16 characters and is a meetup, while "123" is
  // read as a plot.
  if (id.size() >= kShortestMeetupId) {
    LogInfo("[PortalHandler] Deeplink MeetupID detected: " + id, this);
    rooms::ZevPrivateMeetupConfig::Want(link);
  } else {
    LogInfo("[PortalHandler] Deeplink portal with parcel ID detected: " + id, this);
    const auto plot = engine::ParseNumber<int>(id);
    if (!plot) {
      engine::LogWarning("[PortalHandler] DeepLink contains _ but has invalid ID: " + id, this);
      // Leaves before the session is touched, so plot and next scene keep their values.
      return "";
    }
    ZevConfig::parcelId = *plot;
  }
  ZevConfig::Instance->SetNextSceneName(scene);
  return scene;
}

}  // namespace zevrin::links
