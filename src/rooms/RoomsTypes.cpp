/*
 * Adds the types of this module to the engine's registry, one entry for each, all in a single
 * function. Calls chained to an entry say what it needs beyond its type: a component that it
 * requires, a place in the order, or a method under a given name. A ForSpaces object declared
 * midway divides the entries into those added before it exists and those added during its life.
 */
#include "rooms/RoomsTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "rooms/Chat.h"
#include "rooms/HandAnimNetSync.h"
#include "rooms/MeetupRefusal.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/Passenger.h"
#include "rooms/PrivateMeetupStatusCheck.h"
#include "rooms/PrivateMeetupUI.h"
#include "rooms/QuellinBehaviour.h"
#include "rooms/QuellinConfig.h"
#include "rooms/QuellinEventReplicator.h"
#include "rooms/QuellinExt.h"
#include "rooms/QuellinLocalPlayer.h"
#include "rooms/QuellinPawn.h"
#include "rooms/QuellinPlayerSync.h"
#include "rooms/QuellinRoomControl.h"
#include "rooms/QuellinRoomControlUI.h"
#include "rooms/QuellinRoomLauncher.h"
#include "rooms/QuellinView.h"
#include "rooms/RPMHandDriverNetSync.h"
#include "rooms/RandomColorForPlayer.h"
#include "rooms/ZevChatGui.h"
#include "rooms/ZevMeetupCreateTimedEvent.h"
#include "rooms/ZevMeetupDateCheck.h"
#include "rooms/ZevMeetupPassword.h"
#include "rooms/ZevParticipantsCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "rooms/ZevPrivateMeetupProvider.h"
#include "rooms/ZevRoomLauncher.h"
#include "rooms/ZevRoomPointerHandler.h"

namespace zevrin::rooms {

using engine::Types;
using quellin::sync::QuellinSync;

void RegisterRoomsTypes() {
  Types::Add<QuellinConfig>();
  Types::Add<QuellinBridgeExt>();
  Types::Add<QuellinLocalPlayer>();

  Types::Add<ZevPrivateMeetupConfig>();
  Types::Add<ZevPrivateMeetupAPI>();
  Types::Add<ZevPrivateMeetupProvider>();
  Types::Add<PrivateMeetupStatusCheck>();
  Types::Add<PrivateMeetupLabelUI>();
  Types::Add<PrivateMeetupStatusUI>();
  Types::Add<ZevMeetupCreateTimedEvent>();
  Types::Add<ZevMeetupDateCheck>();
  // Both functions are entered under the one name CheckPassword, although the first has another
  // name in C++. Whoever looks for CheckDefaultPassword by name won't find it through this entry.
  Types::Add<ZevMeetupPassword>()
      .Method<&ZevMeetupPassword::CheckDefaultPassword>("CheckPassword")
      .Method<&ZevMeetupPassword::CheckPassword>("CheckPassword");
  Types::Add<MeetupRefusal>();
  Types::Add<ZevParticipantsCheck>();
  // QuellinView itself is added only further down, so an entry may require a type that comes later
  // in this list.
  Types::Add<QuellinPlayerSync>().Requires<QuellinView>().Order(QuellinBehaviour::kOrder);
  Types::Add<ZevChatGui>();
  Types::Add<ZevChatListener>();
  Types::Add<QuellinRoomControl>();
  Types::Add<QuellinRoomControlUI>();
  Types::Add<PlayerLabel>();

  // Lives until the function returns, so all entries below are made while it exists and none of
  // those above. Put a new entry on the side where it belongs; moving one across this line is more
  // than a change of layout.
  const engine::ForSpaces rest;
  Types::Add<QuellinRoomLauncher>().Method<&QuellinRoomLauncher::CreateSceneRoom>(
      "CreateSceneRoom", {"isPrivate"}, {false});
  Types::Add<ZevRoomLauncher>();
  Types::Add<ZevRoomManager>();
  Types::Add<RoomListEntry>();
  Types::Add<ZevRoomPointerHandler>();
  Types::Add<PlayerNicknameUI>();
  Types::Add<MaximumUsersPanelSetActive>();
  Types::Add<MeetupRightsCheck>().OnlyLent();

  Types::Add<QuellinView>().Order(QuellinBehaviour::kOrder);
  Types::Add<PhotonHandAnimSync>();
  Types::Add<HandAnimNetSync>().Requires<avatar::HandAnim>().Requires<QuellinView>().Order(
      QuellinBehaviour::kOrder);
  // Needs the view because its octets travel through it, and shares the view's order. Unlike
  // HandAnimNetSync it requires no driver here, since SetHandDriver can supply one later.
  Types::Add<RPMHandDriverNetSync>().Requires<QuellinView>().Order(QuellinBehaviour::kOrder);
  Types::Add<QuellinPawn>().OnlyLent().Requires<QuellinSync>();
  Types::Add<Passenger>().Requires<QuellinSync>().Order(1);  // when his pawn has followed its deck
  Types::Add<Chat>().OnlyLent();
  Types::Add<RandomColorForPlayer>();
  Types::Add<QuellinVoidEventReplicator>();
  Types::Add<QuellinBoolEventReplicator>();
  Types::Add<QuellinIntEventReplicator>();
  Types::Add<QuellinVoidCommand>();
  // These listen before the object joins, which is when its maker gets authority.
  Types::Add<QuellinExt>().Order(QuellinBehaviour::kOrder);
  Types::Add<StateAuthorityEventsBehaviour>().Order(QuellinBehaviour::kOrder);
  Types::Add<QuellinNetworkTimeReplicator>();
}

}  // namespace zevrin::rooms
