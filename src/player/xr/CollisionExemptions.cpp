/*
 * Switches off collisions between chosen pairs of colliders. IgnoreColliders exempts its own
 * colliders from a list when enabled and restores those pairs when disabled, while
 * ColliderOverlapTest exempts whatever its capsule probe finds in each frame and keeps no record
 * to undo it.
 */
#include "player/xr/CollisionExemptions.h"

#include "engine/core/Console.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/IgnoredCollisions.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player::xr {

using namespace engine;

constexpr std::size_t kMostOverlaps = 32;

void IgnoreColliders::FindColliders() {
  if (!collidersParent) return;
  const auto found = collidersParent->Owner().GetAllDownwards<Collider>();
  // This replaces the list, entries set by hand included; without a parent the list stays as it
  // was.
  ignoredColliders.assign(found.begin(), found.end());
}

void IgnoreColliders::WhenEnabled() {
  if (findAllCollidersOnEnable) FindColliders();
  for (Collider* own : Owner().GetAll<Collider>()) {
    for (const auto& other : ignoredColliders) {
      if (other) {
        IgnoreCollision(*own, *other);
        // Remembering the pairs lets disabling undo exactly these, even if the list has changed by
        // then. Two own colliders and three others make six pairs.
        exempted_.emplace_back(own, other);
      } else {
        LogWarning("[IgnoreColliders] " + Owner().name + " ignored collider is null in the list!");
      }
    }
  }
}

void IgnoreColliders::WhenDisabled() {
  // The record is emptied as it is taken, so no pair is restored twice.
  for (const auto& [own, other] : std::exchange(exempted_, {})) {
    if (own && other) IgnoreCollision(*own, *other, false);
  }
}

LayerMask ColliderOverlapTest::GetCollisionMask(const SceneObject& object) {
  return Physics::LayersCollidingWith(object.layer);
}

void ColliderOverlapTest::EachFrame() {
  auto* capsule = Owner().Get<CapsuleCollider>();
  if (!capsule) return;
  const Vector3 middle = GetTransform().Position();
  const Vector3 toTop = GetTransform().Up() * (capsule->Height() / 2);
  auto found = Physics::OverlapCapsule(middle - toTop, middle + toTop, capsule->Radius(),
                                       {GetCollisionMask(Owner()), Triggers::Ignored});
  // At most 32 are handled and counted: of 40 found, 8 are dropped, while 5 stay 5.
  found.resize(std::min(found.size(), kMostOverlaps));
  for (Collider* other : found) IgnoreCollision(*capsule, *other);
  LogInfo(std::to_string(found.size()));
}

}  // namespace zevrin::player::xr
