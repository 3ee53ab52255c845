#include "app/PlayerAvatar.h"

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

void PlayerAvatar::SetSteered(bool isSteered) {
  own_->GetTransform().Find("Controls/Local Input")->Owner().SetActive(isSteered);
}

void PlayerAvatar::EachFrameLate() {
  if (!own_) return;
  GetTransform().SetPosition(own_->GetTransform().Position());
  if (eye) eye->SetRotation(own_->Owner().Get<player::AbstractPawn>()->LookRotation());
}

}  // namespace zevrin::app
