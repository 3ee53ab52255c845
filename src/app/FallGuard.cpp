/*
 * Measures the fall from the height at which the avatar last stood on ground.
 */
#include "app/FallGuard.h"

#include "engine/core/Console.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "player/GlidelCapsulePawn.h"

namespace zevrin::app {

void FallGuard::WhenStarted() {
  lastHeight_ = GetTransform().Position().y;
}

void FallGuard::EachFrame() {
  constexpr float kDeep = 30;  // metres
  const engine::Vector3& place = GetTransform().Position();
  if (Owner().Need<player::GlidelCapsulePawn>().IsGrounded()) lastHeight_ = place.y;
  // Who last stood at 5 m is looked at from -25 m down.
  if (place.y > lastHeight_ - kDeep) return;
  // Something lies below still, be it the floor of a deep shaft.
  if (engine::Physics::Raycast(place, -engine::Vector3::up)) return;
  engine::LogInfo("[FallGuard] Brought back from below the space", this);
  BringHome();
}

void FallGuard::BringHome() {
  GetTransform().SetPositionAndRotation(home_, homeRotation_);
  Owner().Send("OnRespawn");
  // Otherwise one who fell from 100 m to a home at 0 m would count as fallen again at once.
  lastHeight_ = home_.y;
}

}  // namespace zevrin::app
