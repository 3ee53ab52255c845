#include "rooms/ZevRoomLauncher.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/scene/FindInScenes.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::rooms {

using engine::LogInfo;

void ZevRoomLauncher::WhenEnabled() {
  if (!quellinRoomLauncher) quellinRoomLauncher = engine::FindInScenes<QuellinRoomLauncher>();
  Launch();
}

void ZevRoomLauncher::Launch() {
  if (ZevPrivateMeetupConfig::IsPrivateMeetupAvailable()) {
    LogInfo("[ZevRoomLauncher] PrivateMeetupAvailable, checking Private Meetup Status for " +
            ZevPrivateMeetupConfig::meetupID);
    privateMeetupStatusCheck->OnAvailable.Remove(this, &ZevRoomLauncher::WhenMeetupAvailable);
    privateMeetupStatusCheck->OnAvailable.Add(this, &ZevRoomLauncher::WhenMeetupAvailable);
    StartRoutine(privateMeetupStatusCheck->Check_Routine());
  } else {
    LogInfo("[ZevRoomLauncher] PrivateMeetup not available, quellinRoomLauncher enabled");
    quellinRoomLauncher->SetEnabled(true);
  }
}

void ZevRoomLauncher::WhenMeetupAvailable() {
  const std::string room = ZevPrivateMeetupConfig::GetPrivateMeetupData().RoomName();
  LogInfo("[ZevRoomLauncher] Private Meetup available: " + room + ", quellinRoomLauncher.enabled");
  privateMeetupStatusCheck->OnAvailable.Remove(this, &ZevRoomLauncher::WhenMeetupAvailable);
  OnPrivateMeetupAvailable.Raise(room);
  quellinRoomLauncher->SetEnabled(true);
}

std::string ZevRoomLauncher::RoomName() {
  return ZevPrivateMeetupConfig::IsPrivateMeetupAvailable()
             ? ZevPrivateMeetupConfig::GetPrivateMeetupData().RoomName()
             : engine::Scenes::Active().Name();
}

void ZevRoomLauncher::JoinRoom() {
  const bool isPrivate = ZevPrivateMeetupConfig::IsPrivateMeetupAvailable();
  const std::string room = RoomName();
  LogInfo((isPrivate ? "[ZevRoomLauncher] Create or join private room: "
                     : "[ZevRoomLauncher]  Create or join public room: ") +
          room);
  OnJoinRoomRequest.Raise(room);
  quellinRoomLauncher->CreateOrJoinRoom(room, isPrivate);
}

void ZevRoomLauncher::JoinEarlierRoom() {
  const auto rooms = quellinRoomLauncher->SuitableRooms(
      RoomName(), ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());
  const auto isOwn = [own = quellinRoomLauncher->currentRoomData().uniqueId](const auto& room) {
    return room.uniqueId == own;
  };
  if (std::ranges::any_of(rooms, isOwn) && !isOwn(rooms.front())) {
    quellinRoomLauncher->JoinRoom(rooms.front());
  }
}

void ZevRoomLauncher::TestPrivateMeetup() {
  ZevPrivateMeetupConfig::meetupID = "TestRoom";
  Launch();
}

void ZevRoomLauncher::WhenDisabled() {
  if (Owner().IsActive()) LogInfo("[ZevRoomLauncher] OnDisable called", this);
  if (privateMeetupStatusCheck) {
    privateMeetupStatusCheck->OnAvailable.Remove(this, &ZevRoomLauncher::WhenMeetupAvailable);
  }
  ZevPrivateMeetupConfig::DisablePrivateRoom();
}

}  // namespace zevrin::rooms
