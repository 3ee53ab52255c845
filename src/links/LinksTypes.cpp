/*
 * Enters the link receivers, the link handlers and the small components of the map into the
 * engine's type registry, in one call.
 */
#include "links/LinksTypes.h"

#include "content/AddressableSceneLoader.h"
#include "content/scripting/ScreenVerbs.h"
#include "links/DeepLinking.h"
#include "links/LinkBack.h"
#include "links/MapEntry.h"
#include "links/MapHandlers.h"
#include "links/PortalHandler.h"
#include "links/SessionHandlers.h"
#include "session/AuthPopUp.h"

namespace zevrin::links {

using engine::Types;

void RegisterLinksTypes() {
  Types::Add<DeepLinking>();
  Types::Add<DeepLinkingBehaviour>();
  // It loads spaces through the loader on its own object, so the two belong together.
  Types::Add<PortalHandler>().Requires<content::AddressableSceneLoader>();
  Types::Add<PoiHandler>();
  Types::Add<CoordinatesHandler>();
  Types::Add<DeepLinkCoordinatesOpener>();
  Types::Add<ReferralHandler>();
  Types::Add<OtonHandler>();
  Types::Add<TokenHandler>();
  Types::Add<DevSettingsHandler>();
  Types::Add<AddressablesConfigHandler>();
  Types::Add<LinkBack>();

  // These handle no links themselves, though CoordinatesHandler looks for a RegisterRewardOpener
  // once its camera flight is over.
  Types::Add<ZevMapSceneOpener>();
  Types::Add<MapOpenCounter>();
  Types::Add<RegisterRewardOpener>();
  Types::Add<LoginUIPopUp>();
  Types::Add<MapButtonsUI>();
}

}  // namespace zevrin::links
