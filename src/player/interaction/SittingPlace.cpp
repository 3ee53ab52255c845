#include "player/interaction/SittingPlace.h"

#include "engine/physics/Collider.h"

namespace zevrin::player::interaction {

void SittingPlace::SetInstigator(InteractionManager* instigator) {
  instigator_ = instigator ? &instigator->GetTransform() : nullptr;
  if (!instigator_) return;
  engine::Transform& person = instigator_->Root();
  if (auto* sitting = person.Owner().Get<SittingBehaviour>()) {
    sitting->SetIsSitting(true, sittingMode);
  } else {
    person.Owner().Send("SetIsSitting", {true});
    person.Owner().Send("SetSittingMode", {static_cast<int>(sittingMode)});
  }
  person.SetPositionAndRotation(GetTransform().Position(), GetTransform().Rotation());
  SetCanBeUsed(false);
}

void SittingPlace::SetCanBeUsed(bool can) {
  if (std::exchange(canBeUsed_, can) != can && interactiveObject)
    interactiveObject->SetCanBeUsed(can);
}

void SittingPlace::WhenTriggerEntered(engine::Collider& other) {
  if (instigator_ || other.IsTrigger()) return;
  instigator_ = &other.GetTransform();
  SetCanBeUsed(false);
}

void SittingPlace::WhenTriggerLeft(engine::Collider& other) {
  if (!instigator_ || !instigator_->IsBelowOrSame(other.GetTransform())) return;
  instigator_ = nullptr;
  SetCanBeUsed(true);
}

void SittingPlace::EachFrame() {
  if (!instigator_) SetCanBeUsed(true);
}

}  // namespace zevrin::player::interaction
