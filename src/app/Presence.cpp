#include "app/Presence.h"

#include <algorithm>

#include "app/PlayerAvatar.h"
#include "engine/content/Content.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/QuellinLocalPlayer.h"
#include "rooms/ZevParticipantsCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

using engine::Clock;
using rooms::ZevPrivateMeetupConfig;
using session::ZevConfig;

namespace {

/// Spaces come from a content host, the program's other scenes with itself.
bool IsSpace(const std::string& scene) {
  return std::ranges::any_of(engine::Content::Catalogs(), [&](const auto& catalog) {
    return !catalog->address.empty() && !catalog->Find(scene, engine::ContentKind::Scene).empty();
  });
}

}  // namespace

void Presence::WhenCreated() {
  Instance = this;
  launcher_ = Owner().Get<rooms::QuellinRoomLauncher>();
  engine::Scenes::OnLoaded().Add(this, &Presence::Enter);
}

void Presence::WhenStarted() {
  launcher_->onRoomsUpdated.Add(this, &Presence::TakeList);
  launcher_->onError.Add(this, &Presence::Seek);
  StartRoutine(StayInRoom());
}

/// Whoever has not signed in is in no space.
void Presence::Enter(engine::Scene scene, engine::LoadMode mode) {
  if (mode != engine::LoadMode::Single) return;
  if (launcher_->IsBridgeConnected()) launcher_->Disconnect();
  launcher_->bridge->SetInstantiationScene(scene);
  OpenRoomOf(scene.Name());
  isSeeking_ = ZevConfig::IsLoggedIn() && IsSpace(scene.Name());
  if (isSeeking_) space_ = scene.Name();
  (isSeeking_ ? OnEntered : OnLeft).Raise();
}

void Presence::OpenRoomOf(const std::string& scene) {
  launcher_->SetEnabled(false);
  if (ZevPrivateMeetupConfig::LeadsTo(scene)) return entry->Launch();
  // Whoever goes elsewhere gives up the meetup that he was in or on his way to.
  rooms::MeetupRightsCheck::EndRights();
  entry->Owner().SetActive(false);
  entry->Owner().SetActive(true);
}

void Presence::Return() {
  ZevConfig::Instance->LoadSceneRequest(space_.empty() ? ZevConfig::defaultSceneName : space_);
}

engine::Routine Presence::StayInRoom() {
  for (;; co_await engine::NextFrame()) {
    if (!isSeeking_ || !PlayerAvatar::Current || !launcher_->IsEnabled() ||
        !launcher_->IsReplicationServerOnline()) {
      continue;
    }
    isSeeking_ = false;
    rooms::QuellinLocalPlayer::PlayerName = ZevConfig::userProfile()->name;
    co_await FetchRooms();
    if (isSeeking_) continue;
    entry->JoinRoom();
    co_await WaitUntil([this] { return launcher_->isConnectedToRoom(); });
    if (!launcher_->isConnectedToRoom()) {
      Seek();
      continue;
    }
    OnJoined.Raise(engine::Scenes::Active().Name());
    if (ZevPrivateMeetupConfig::IsPrivateMeetupAvailable()) {
      entry->Owner().Get<rooms::ZevParticipantsCheck>()->CheckMeetup(
          ZevPrivateMeetupConfig::GetPrivateMeetupData().FullName());
    }
    co_await engine::Delay(1);  // others may just be making a room, too
    co_await FetchRooms();
    if (launcher_->isConnectedToRoom()) entry->JoinEarlierRoom();
  }
}

engine::Routine Presence::FetchRooms() {
  hasList_ = false;
  launcher_->RefreshRoomsLocal();
  co_await WaitUntil([this] { return hasList_; });
}

/// Gives up after some seconds, and when a room has to be sought anew.
engine::Routine Presence::WaitUntil(std::function<bool()> condition) {
  constexpr double kPatience = 5;
  const double end = Clock::UnscaledNow() + kPatience;
  while (!condition() && !isSeeking_ && Clock::UnscaledNow() < end) co_await engine::NextFrame();
}

}  // namespace zevrin::app
