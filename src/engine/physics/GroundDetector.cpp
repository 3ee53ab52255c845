/*
 * Sweeps the owner's capsule straight down by reach and describes the first ground it meets, or
 * gives nothing if it meets none.
 */
#include "engine/physics/GroundDetector.h"

#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterMover.h"
#include "engine/physics/CharacterSpace.h"
#include "engine/scene/SceneObject.h"

namespace engine {

std::optional<GroundInfo> GroundDetector::Detect() const {
  const Ref<CapsuleCollider> capsule = Owner().Get<CapsuleCollider>();
  const Ref<CharacterMover> mover = Owner().Get<CharacterMover>();
  const CharacterSpace space(*capsule);
  const Vector3 middle = capsule->GetTransform().ToWorldPoint(capsule->Center());
  const auto hit = space.Sweep(middle, {0, -reach, 0});
  if (!hit) return {};

  const Vector3 normal = space.GroundNormal(*hit);
  constexpr float kTouching = 0.02f;
  // Either normal will do: at an edge the one of the sweep can be steep although the ground itself
  // is flat. A mover that can't fall counts as standing on any slope.
  const bool isOnFloor =
      hit->distance < kTouching &&
      (mover->IsFloor(normal) || mover->IsFloor(hit->normal) || !mover->CanFall());
  return GroundInfo{hit->point, normal, hit->normal, hit->collider, isOnFloor, hit->distance};
}

}  // namespace engine
