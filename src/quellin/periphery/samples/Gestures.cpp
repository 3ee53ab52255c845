/*
 * Plays a character's gestures and dust, and passes animator triggers on to other clients. Wave
 * joins its input event when enabled and leaves it when disabled; in between, the event runs
 * through Greet to TriggerEverywhere, which acts here first and then sends.
 */
#include "quellin/periphery/samples/Gestures.h"

#include "engine/input/InputAsset.h"
#include "engine/physics/Physics.h"

namespace quellin::periphery::samples {

using engine::Vector3;

void AnimatorCommands::SetTrigger(const std::string& name) {
  engine::Ref(Owner().Get<engine::Animator>())->SetTrigger(name);
}

void TriggerEverywhere(engine::Animator& animator, sync::QuellinSync* sync,
                       const std::string& trigger) {
  animator.SetTrigger(trigger);
  // Without a sync, or before it has an entity state, the trigger stays local.
  if (!sync || !sync->EntityState()) return;
  sync->commands.SendCommand(&AnimatorCommands::SetTrigger, MessageTarget::Other, trigger);
}

void EnableMapOf(engine::InputAction& action) {
  action.Owner().FindMap(action.MapName())->Enable();
}

void Wave::WhenEnabled() {
  waveAction->Enable();
  waveAction->OnPerformed.Add(this, &Wave::Greet);
}

void Wave::WhenDisabled() {
  if (waveAction) waveAction->OnPerformed.Remove(this, &Wave::Greet);
}

void PlayerAnimationEvents::PlayJumpParticles() {
  jumpParticles->Play();
  runParticles->Stop();
}

void PlayerAnimationEvents::PlayLandParticles() {
  // Starting 0.5 above the feet, the ray of 1.3 finds ground down to 0.8 below them.
  const Vector3 above = GetTransform().Position() + Vector3{0, 0.5f, 0};
  if (const auto ground = engine::Physics::Raycast(above, -Vector3::up, 1.3f)) {
    landParticles->GetTransform().SetPosition(ground->point + Vector3{0, 0.1f, 0});
  }
  landParticles->Play();
}

}  // namespace quellin::periphery::samples
