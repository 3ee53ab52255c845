#include "app/PlayerAvatar.h"

#include "avatar/ZevAnimatorHandler.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/Camera.h"
#include "engine/ui/VirtualCamera.h"
#include "player/AbstractPawn.h"
#include "player/interaction/InteractionManager.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

// What only the player's own avatar has.

void LetUseThings(engine::SceneObject& avatar) {
  auto& manager = avatar.Add<player::interaction::InteractionManager>();
  if (const auto* camera = engine::Camera::Main()) manager.viewTransform = &camera->GetTransform();
  manager.maximumInteractionDistance = 15;  // the camera may be far behind him
}

void LetCameraFollow(engine::SceneObject& avatar, const engine::Ref<engine::Transform>& eye) {
  const engine::Ref rig = engine::Template("templates/FollowCamera");
  auto& copy = engine::Copy(*rig, avatar.GetTransform().Find("Controls/Local Input"));
  copy.GetDownwards<engine::VirtualCamera>(engine::Seen::All)->follow = eye;
}

}  // namespace

void PlayerAvatar::WhenStarted() {
  const auto& profile = session::ZevConfig::userProfile();
  auto& place = GetTransform();
  own_ = engine::Copy(*avatar, place.Position(), place.Rotation()).Get<rooms::QuellinPawn>();
  own_->SetPlayerName(profile ? profile->name : "You");
  own_->GetTransform().Find("Zev Character Model/Look")->Owner().SetActive(true);
  LetUseThings(own_->Owner());
  if (eye) LetCameraFollow(own_->Owner(), eye);
  SetSteered(true);
  Current = this;
}

/// The others are told of the gesture with the next packet, and the avatar forgets it at once.
engine::Routine PlayerAvatar::Show(Gesture gesture) {
  constexpr double kLong = 0.3;  // seconds
  const engine::Ref gestures = own_->Owner().GetDownwards<avatar::ZevAnimatorHandler>();
  for (const double end = engine::Clock::Now() + kLong; engine::Clock::Now() < end;) {
    gestures->SetActionID(static_cast<int>(gesture));
    co_await engine::NextFrame();
  }
  gestures->SetActionID(0);
}

void PlayerAvatar::SetSteered(bool isSteered) {
  own_->GetTransform().Find("Controls/Local Input")->Owner().SetActive(isSteered);
}

void PlayerAvatar::EachFrameLate() {
  if (!own_) return;
  GetTransform().SetPosition(own_->GetTransform().Position());
  if (!eye) return;
  const auto look = own_->Owner().Need<player::AbstractPawn>().LookRotation();
  eye->SetRotation(isFaced_ ? engine::Quaternion::Euler(0, EulerAngles(look).y + 180, 0) : look);
}

}  // namespace zevrin::app
