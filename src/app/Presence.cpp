#include "app/Presence.h"

#include <algorithm>

#include "app/PlayerAvatar.h"
#include "engine/content/Content.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "rooms/QuellinLocalPlayer.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

using engine::Clock;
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
  isSeeking_ = ZevConfig::IsLoggedIn() && IsSpace(scene.Name());
  if (isSeeking_) space_ = scene.Name();
  (isSeeking_ ? OnEntered : OnLeft).Raise();
}

void Presence::Return() {
  ZevConfig::Instance->LoadSceneRequest(space_.empty() ? ZevConfig::defaultSceneName : space_);
}

engine::Routine Presence::StayInRoom() {
  constexpr double kPatience = 5;  // seconds
  for (;; co_await engine::NextFrame()) {
    if (!isSeeking_ || !PlayerAvatar::Current || !launcher_->IsReplicationServerOnline()) continue;
    isSeeking_ = hasList_ = false;
    rooms::QuellinLocalPlayer::PlayerName = ZevConfig::userProfile()->name;
    const double end = Clock::UnscaledNow() + kPatience;
    const auto isWaiting = [&] { return !isSeeking_ && Clock::UnscaledNow() < end; };
    launcher_->RefreshRoomsLocal();
    while (!hasList_ && isWaiting()) co_await engine::NextFrame();
    if (isSeeking_) continue;
    launcher_->CreateOrJoinCurrentSceneRoom();
    while (!launcher_->isConnectedToRoom() && isWaiting()) co_await engine::NextFrame();
    if (launcher_->isConnectedToRoom()) {
      OnJoined.Raise(engine::Scenes::Active().Name());
    } else {
      Seek();
    }
  }
}

}  // namespace zevrin::app
