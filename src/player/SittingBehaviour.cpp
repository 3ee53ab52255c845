#include "player/SittingBehaviour.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::player {

void SittingBehaviour::WhenCreated() {
  if (!capsulePawn) capsulePawn = Owner().Get<GlidelCapsulePawn>();
}

void SittingBehaviour::SetSitting(bool sits) {
  if (std::exchange(isSitting_, sits) != sits) OnSittingChanged.Raise(sits);
}

void SittingBehaviour::SetIsSitting(bool sits, SittingMode mode) {
  SetSitting(sits);
  sittingMode = mode;
}

void SittingBehaviour::EachFrame() {
  const bool isOwn = !capsulePawn->isKinematic;  // others' clients say when they stand up
  if (isOwn && capsulePawn->CurrentSpeed() > 0.1f) SetSitting(false);
  auto& mode = capsulePawn->rotationMode;
  if (isSitting_ || capsulePawn->actionId > 0) {
    if (mode != PawnRotationMode::None) usualRotationMode_ = mode;
    mode = PawnRotationMode::None;
  } else if (usualRotationMode_ != PawnRotationMode::None) {
    mode = usualRotationMode_;
  }
}

}  // namespace zevrin::player
