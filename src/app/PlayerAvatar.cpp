#include "app/PlayerAvatar.h"

#include "avatar/ZevAnimatorHandler.h"
#include "engine/loop/Clock.h"
#include "player/AbstractPawn.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

void PlayerAvatar::WhenStarted() {
  const auto& profile = session::ZevConfig::userProfile();
  auto& place = GetTransform();
  own_ = engine::Copy(*avatar, place.Position(), place.Rotation()).Get<rooms::QuellinPawn>();
  own_->SetPlayerName(profile ? profile->name : "You");
  own_->GetTransform().Find("Zev Character Model/Look")->Owner().SetActive(true);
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
  const auto look = own_->Owner().Get<player::AbstractPawn>()->LookRotation();
  eye->SetRotation(isFaced_ ? engine::Quaternion::Euler(0, EulerAngles(look).y + 180, 0) : look);
}

}  // namespace zevrin::app
