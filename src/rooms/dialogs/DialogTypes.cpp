/*
 * Adds this directory's component types to the engine's type registry, in two groups divided by a
 * scope object.
 */
#include "rooms/dialogs/DialogTypes.h"

#include "engine/scene/ForSpaces.h"
#include "rooms/dialogs/MoveToSpaceUI.h"
#include "rooms/dialogs/QuellinRoomsUI.h"
#include "rooms/dialogs/QuellinWorldLauncher.h"
#include "rooms/dialogs/TestGetPost.h"

namespace zevrin::rooms::dialogs {

using engine::Types;

void RegisterDialogTypes() {
  Types::Add<QuellinWorldLauncher>();
  Types::Add<MoveToSpaceLocation>();
  Types::Add<MoveToSpaceRow>();
  Types::Add<MoveToSpaceUI>();
  Types::Add<TestGetPost>();

  // This object lives until the function returns, so it is there for the six types below and not
  // for the five above.
  const engine::ForSpaces rest;
  Types::Add<ConnectionStatusBehaviour>();
  Types::Add<QuellinRoomDataUI>();
  Types::Add<QuellinRoomsUI>();
  Types::Add<RoomNameUI>();
  Types::Add<QuellinCreateRoomButton>();
  Types::Add<QuellinConnectionMenuSelector>();
}

}  // namespace zevrin::rooms::dialogs
