/*
 * Lets handlers listen for loaded scenes while they are enabled, and calls them back when the city
 * map is the one that opened.
 */
#include "links/DeepLinkHandler.h"

#include "ui/AppConstants.h"

namespace zevrin::links {

using engine::Scenes;
using ui::AppConstants;

void BaseWaitForZevMapDeepLinkHandler::WhenEnabled() {
  Scenes::OnLoaded().Add(this, &BaseWaitForZevMapDeepLinkHandler::OnSceneLoaded);
}

void BaseWaitForZevMapDeepLinkHandler::WhenDisabled() {
  Scenes::OnLoaded().Remove(this, &BaseWaitForZevMapDeepLinkHandler::OnSceneLoaded);
}

void BaseWaitForZevMapDeepLinkHandler::OnSceneLoaded(engine::Scene scene, engine::LoadMode) {
  if (scene.Name() == AppConstants::ZevMapSceneName) OnZevMapSceneCallback();
}

// For a link that comes when the map is already open, as no load would follow to trigger the
// callback.
void BaseWaitForZevMapDeepLinkHandler::ActIfOnMap() {
  if (Scenes::Active().Name() == AppConstants::ZevMapSceneName) OnZevMapSceneCallback();
}

}  // namespace zevrin::links
