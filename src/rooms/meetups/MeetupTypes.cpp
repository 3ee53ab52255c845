/*
 * Registers the components of the meetups with the engine's type table, in one call. The order has
 * a meaning: what comes after the ForSpaces object is registered while it exists.
 */
#include "rooms/meetups/MeetupTypes.h"

#include "engine/scene/ForSpaces.h"
#include "rooms/meetups/LinksInText.h"
#include "rooms/meetups/MeetupCreation.h"
#include "rooms/meetups/MessageDesk.h"
#include "rooms/meetups/ModerationHandler.h"
#include "rooms/meetups/PlaceableJsonRequests.h"
#include "rooms/meetups/StreamControls.h"

namespace zevrin::rooms::meetups {

using engine::Types;

void RegisterMeetupTypes() {
  Types::Add<MeetupPagesHandler>();
  Types::Add<ZevMeetupCreater>();
  Types::Add<MeetupLinkField>();
  // LinksInText reads the label on its own object each frame, so it can't do without one.
  Types::Add<LinksInText>().Requires<engine::Label>();

  Types::Add<ModerationProfileHandler>();

  // Not used by name, but it lives to the end of the function. The five types above are outside
  // its reach, so moving a line across it changes how that type is registered.
  const engine::ForSpaces rest;
  Types::Add<ModerationHandler>();
  Types::Add<ModeratorUI>();
  Types::Add<PlayerModeratorLabel>();
  Types::Add<NewModerationHandler>();
  Types::Add<NewModeratorUI>();
  Types::Add<NewPlayerModeratorLabel>();
  Types::Add<PlayerMetaspaceBehaviour>();
  Types::Add<KickSoundOnOffToggleHolder>();
  Types::Add<LauncherCheckIfAllAreMuted>();

  Types::Add<GetPlaceableJson>();
  Types::Add<StorePlaceableJsonRequest>();
  Types::Add<AgoraVideoStreamPanel>();
  Types::Add<AgoraVideoStreamHelper>();
  Types::Add<StreamButtons>();
  Types::Add<DeskController>();
  Types::Add<DeskInput>();
  Types::Add<FreePlace>();
}

}  // namespace zevrin::rooms::meetups
