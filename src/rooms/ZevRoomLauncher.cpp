/*
 * Leads a scene into its public room or into that of a private meetup by switching the
 * QuellinRoomLauncher. Without a meetup Launch() turns it on at once; with one it starts the
 * status check, whose OnAvailable turns the launcher on and whose OnFinished turns it off.
 * Joining, changing rooms and looking for full ones all take the room's name and kind from
 * Meetup(), so they deal with the same group of rooms.
 */
#include "rooms/ZevRoomLauncher.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/scene/FindInScenes.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::rooms {

using engine::LogInfo;

void ZevRoomLauncher::WhenEnabled() {
  // References set beforehand win; only missing ones are searched for. This must come before
  // Launch(), which uses both without a test.
  if (!quellinRoomLauncher) quellinRoomLauncher = engine::FindInScenes<QuellinRoomLauncher>();
  if (!privateMeetupStatusCheck) {
    privateMeetupStatusCheck = engine::FindInScenes<PrivateMeetupStatusCheck>();
  }
  Launch();
}

void ZevRoomLauncher::Launch() {
  if (ZevPrivateMeetupConfig::IsPrivateMeetupAvailable()) {
    LogInfo("[ZevRoomLauncher] PrivateMeetupAvailable, checking Private Meetup Status for " +
            ZevPrivateMeetupConfig::Wanted());
    // Removed before being added, so that another Launch(), for example by TestPrivateMeetup(),
    // doesn't leave a handler there twice.
    privateMeetupStatusCheck->OnAvailable.Remove(this, &ZevRoomLauncher::WhenMeetupAvailable);
    privateMeetupStatusCheck->OnAvailable.Add(this, &ZevRoomLauncher::WhenMeetupAvailable);
    privateMeetupStatusCheck->OnFinished.Remove(this, &ZevRoomLauncher::WhenMeetupFinished);
    privateMeetupStatusCheck->OnFinished.Add(this, &ZevRoomLauncher::WhenMeetupFinished);
    StartRoutine(privateMeetupStatusCheck->Check_Routine());
  } else {
    LogInfo("[ZevRoomLauncher] PrivateMeetup not available, quellinRoomLauncher enabled");
    quellinRoomLauncher->SetEnabled(true);
  }
}

void ZevRoomLauncher::WhenMeetupAvailable() {
  const std::string room = RoomName();
  LogInfo("[ZevRoomLauncher] Private Meetup available: " + room + ", quellinRoomLauncher.enabled");
  // Once is enough to turn the launcher on. OnFinished stays subscribed, as the end is still to
  // come.
  privateMeetupStatusCheck->OnAvailable.Remove(this, &ZevRoomLauncher::WhenMeetupAvailable);
  OnPrivateMeetupAvailable.Raise(room);
  quellinRoomLauncher->SetEnabled(true);
}

void ZevRoomLauncher::WhenMeetupFinished() {
  // Turned off first, so the launcher is already off when the connection ends.
  quellinRoomLauncher->SetEnabled(false);
  quellinRoomLauncher->Disconnect();
}

const PrivateMeetupData* ZevRoomLauncher::Meetup() const {
  // If there is a status check, it alone decides: when it knows of no meetup, the room is public,
  // whatever ZevPrivateMeetupConfig says.
  if (privateMeetupStatusCheck) return privateMeetupStatusCheck->Meetup();
  // Without one he is in it as soon as he is there.
  const bool isHere = ZevPrivateMeetupConfig::LeadsTo(Owner().GetScene().Name());
  return isHere ? &ZevPrivateMeetupConfig::GetPrivateMeetupData() : nullptr;
}

std::string ZevRoomLauncher::RoomName() const {
  return Meetup() ? Meetup()->RoomName() : Owner().GetScene().Name();
}

void ZevRoomLauncher::JoinRoom() {
  // The program's own launcher brings him there by itself, also back after an outage. What a space
  // does about that would lead him to another room than the others.
  const bool isHisWish = !engine::Foreign::Acts() || engine::PersonsAct::IsHandled();
  // While a space's code acts outside a person's input, only a launcher that is itself foreign may
  // go on.
  if (!isHisWish && !engine::Foreign::Is(*quellinRoomLauncher)) return;
  const bool isPrivate = Meetup() != nullptr;
  const std::string room = RoomName();
  LogInfo((isPrivate ? "[ZevRoomLauncher] Create or join private room: "
                     : "[ZevRoomLauncher]  Create or join public room: ") +
          room);
  OnJoinRoomRequest.Raise(room);
  quellinRoomLauncher->CreateOrJoinRoom(room, isPrivate);
}

void ZevRoomLauncher::JoinEarlierRoom() {
  const bool isPrivate = Meetup() != nullptr;
  const auto rooms = quellinRoomLauncher->SuitableRooms(RoomName(), isPrivate);
  if (rooms.empty() || !quellinRoomLauncher->IsEnabled()) return;
  // Relies on SuitableRooms() putting the best room first.
  const auto best = rooms.front();
  // The own room is searched for among all rooms of that name, as it may be missing from the
  // suitable ones. If it isn't listed at all, the tests below are skipped and the player moves.
  const auto all = quellinRoomLauncher->RoomsNamed(RoomName(), isPrivate);
  const auto own = std::ranges::find(all, quellinRoomLauncher->currentRoomData().uniqueId,
                                     &QuellinRoomLauncher::RoomData::uniqueId);
  if (own != all.end()) {
    if (own->IsFull() || own->uniqueId == best.uniqueId) return;
    // Everybody in the own room may move at once, so all must fit. With 20 places and 14 players
    // there, a room of 6 moves (20), but a room of 7 stays (21).
    if (best.connectedPlayers + own->connectedPlayers > best.maxPlayers) return;
  }
  // Raised before joining, so listeners hear of it ahead of the change.
  OnLead.Raise(quellinRoomLauncher->bridge);
  quellinRoomLauncher->JoinRoom(best);
}

bool ZevRoomLauncher::IsAnotherRoomFull() const {
  return std::ranges::any_of(
      quellinRoomLauncher->RoomsNamed(RoomName(), Meetup() != nullptr), [&](const auto& room) {
        return room.IsFull() && room.uniqueId != quellinRoomLauncher->currentRoomData().uniqueId;
      });
}

void ZevRoomLauncher::TestPrivateMeetup() {
  // A name that isn't empty is enough to make Launch() take the way through the status check.
  ZevPrivateMeetupConfig::Want("TestRoom");
  Launch();
}

void ZevRoomLauncher::WhenDisabled() {
  // Logged only when the component was turned off while its object stays active.
  if (Owner().IsActive()) LogInfo("[ZevRoomLauncher] OnDisable called", this);
  // The status check may belong to another open scene and outlast this component, so its handlers
  // are taken off here.
  if (privateMeetupStatusCheck) {
    privateMeetupStatusCheck->OnAvailable.Remove(this, &ZevRoomLauncher::WhenMeetupAvailable);
    privateMeetupStatusCheck->OnFinished.Remove(this, &ZevRoomLauncher::WhenMeetupFinished);
  }
  // When its scene ends, the next one may be that of a meetup which has just been chosen.
  if (Owner().GetScene().IsLoaded()) ZevPrivateMeetupConfig::DisablePrivateRoom();
}

}  // namespace zevrin::rooms
