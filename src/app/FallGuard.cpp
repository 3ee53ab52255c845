#include "app/FallGuard.h"

#include "engine/core/Console.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "player/GlidelCapsulePawn.h"

namespace zevrin::app {

void FallGuard::WhenStarted() {
  arrival_ = GetTransform().Position();
  arrivalRotation_ = GetTransform().Rotation();
  lastHeight_ = arrival_.y;
}

void FallGuard::EachFrame() {
  constexpr float kDeep = 30;  // metres
  const engine::Vector3& place = GetTransform().Position();
  if (Owner().Need<player::GlidelCapsulePawn>().IsGrounded()) lastHeight_ = place.y;
  if (place.y > lastHeight_ - kDeep) return;
  if (engine::Physics::Raycast(place, -engine::Vector3::up)) return;
  engine::LogInfo("[FallGuard] Brought back from below the space", this);
  GetTransform().SetPositionAndRotation(arrival_, arrivalRotation_);
  Owner().Send("OnRespawn");
  lastHeight_ = arrival_.y;
}

}  // namespace zevrin::app
