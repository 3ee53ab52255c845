/*
 * Adds the components for deep links, for opening the map and for the session's own links to
 * engine::Types, one line a class. The function keeps no state; its whole effect is on that
 * registry. PortalHandler is the one class added with a requirement, on
 * content::AddressableSceneLoader.
 */
#include "session/links/LinksTypes.h"

#include "content/AddressableSceneLoader.h"
#include "content/scripting/ScreenVerbs.h"
#include "session/AuthPopUp.h"
#include "session/links/DeepLinking.h"
#include "session/links/MapEntry.h"
#include "session/links/MapHandlers.h"
#include "session/links/PortalHandler.h"
#include "session/links/SessionHandlers.h"

namespace zevrin::session::links {

using engine::Types;

void RegisterLinksTypes() {
  Types::Add<DeepLinking>();
  Types::Add<DeepLinkingBehaviour>();
  Types::Add<PortalHandler>().Requires<content::AddressableSceneLoader>();
  Types::Add<PoiHandler>();
  Types::Add<CoordinatesHandler>();
  Types::Add<DeepLinkCoordinatesOpener>();
  Types::Add<ReferralHandler>();
  Types::Add<OtonHandler>();
  Types::Add<TokenHandler>();
  Types::Add<DevSettingsHandler>();
  Types::Add<AddressablesConfigHandler>();

  Types::Add<ZevMapSceneOpener>();
  Types::Add<MapOpenCounter>();
  Types::Add<RegisterRewardOpener>();
  Types::Add<LoginUIPopUp>();
  Types::Add<MapButtonsUI>();
}

}  // namespace zevrin::session::links
