/*
 * Moves a thing between being carried and standing, and tests whether its box fits where it is.
 * Relocate() is called over and over while it is carried: it poses the thing, tests the place and
 * shows the answer by the material. Accommodate() ends that and gives back materials, colliders
 * and physics. Both go through SetStatus(), which acts only on a change. The tests use the stored
 * box and not the colliders, which are off during the carrying.
 */
#include "player/building/PlaceableObject.h"

#include "engine/core/Console.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/text/Numbers.h"
#include "engine/view/Renderer.h"
#include "player/building/PlaceableObjectsManager.h"
#include "ui/Extensions.h"

namespace zevrin::player::building {

using namespace engine;

void PlaceableObject::WhenCreated() {
  const auto* renderer = Owner().Get<Renderer>();
  if (renderer && mainMaterials.empty()) mainMaterials = renderer->sharedMaterials;
  for (Collider* collider : Owner().GetAllDownwards<Collider>(Seen::All)) {
    // The state at creation is what SetStatus() restores, so a collider that was off then stays
    // off after a carry.
    colliders_.emplace_back(collider, collider->IsEnabled());
  }
}

void PlaceableObject::WhenStarted() {
  // Takes away this component only; Remove() destroys the whole object.
  if (!PlaceableObjectsManager::IsUserFromConfig && !notNeedToBeDestroyed) Destroy(this);
}

bool PlaceableObject::Relocate(const Vector3& position, const Quaternion& rotation,
                               float distanceToGround) {
  // First, so that the colliders are off before the thing moves.
  SetStatus(PlacementStatus::Relocating);
  Vector3 place = position;
  Quaternion turn = rotation;
  GetCorrectPositionAndRotation(place, turn);
  GetTransform().SetPositionAndRotation(place, turn);
  // Takes the uncorrected pose, because CanBePlacedAt() makes the same correction itself.
  const bool fits = CanBePlacedAt(position, rotation, distanceToGround);
  ShowAllIn(fits ? relocateMaterial : blockedMaterial);
  return fits;
}

void PlaceableObject::GetCorrectPositionAndRotation(Vector3& position, Quaternion& rotation) const {
  // Taken before the next line changes the rotation: this is the normal of the surface.
  const Vector3 up = rotation * Vector3::up;
  rotation = rotation * Inverse(additionalRotation);
  // Puts the centre of the box half its height above the point. With a scale of 1, a half height
  // of 0.5 and a centre 0.5 above the origin, the two cancel out and the origin lands on the
  // point.
  position += up * HalfHeight() - rotation * colliderBoundsCenterLocal;
}

float PlaceableObject::HalfHeight() const {
  // The extents are turned into the standing pose, where a component may become negative, hence
  // the abs. With a quarter turn about x, extents of (1, 2, 3) give 3 at a scale of 1.
  return std::abs((Inverse(additionalRotation) * colliderExtentsLocal).y *
                  GetTransform().Scale().y);
}

bool PlaceableObject::CanBePlacedAt(const Vector3& position, const Quaternion& rotation,
                                    float distanceToGround) {
  if (!MayLean(rotation) || distanceToGround > 0) return false;
  return IsFree(position + rotation * Vector3::up * HalfHeight(),
                rotation * Inverse(additionalRotation));
}

bool PlaceableObject::CanBePlaced() {
  const Quaternion rotation = GetTransform().Rotation();
  // Undoes what GetCorrectPositionAndRotation() took off, so the lean is measured on the standing
  // pose, as in CanBePlacedAt().
  if (!MayLean(rotation * additionalRotation)) {
    LogInfo("bad angle " + ToText(angleWithSurface), this);
    return false;
  }
  return IsFree(GetTransform().Position() + rotation * colliderBoundsCenterLocal, rotation);
}

// Also stores the angle, which CanBePlaced() logs. Both limits are included: with 0 to 10 and a
// normal that points up, a floor at 0 degrees passes and a wall at 90 does not.
bool PlaceableObject::MayLean(const Quaternion& rotation) {
  angleWithSurface = Angle(rotation * Vector3::up, floorNormal);
  return angleWithSurface >= angleWithFloorMin && angleWithSurface <= angleWithFloorMax;
}

bool PlaceableObject::IsFree(const Vector3& center, const Quaternion& rotation) const {
  constexpr float kSlack = 0.99f;  // what only touches it is not in its way
  const Vector3 halfSize = Scale(colliderExtentsLocal, GetTransform().Scale()) * kSlack;
  const Sought solid(ui::GetCollisionMask(Owner()), Triggers::Ignored);
  return std::ranges::all_of(Physics::OverlapBox(center, halfSize, rotation, solid),
                             [this](const Collider* collider) {
                               // Its own colliders don't count, as they may be on when
                               // CanBePlaced() is asked. Nothing in the box at all means free.
                               return collider->GetTransform().IsBelowOrSame(GetTransform());
                             });
}

// Does not test the place; that is up to the caller. On a thing that already stands it still
// resets materials and physics and raises the event.
void PlaceableObject::Accommodate() {
  SetStatus(PlacementStatus::Accommodated);
  if (auto* renderer = Owner().Get<Renderer>()) renderer->sharedMaterials = mainMaterials;
  SetKinematic(false);
  OnAccomodated.Raise();
}

void PlaceableObject::Remove() {
  Destroy(&Owner());
}

void PlaceableObject::SetStatus(PlacementStatus status) {
  // Relocate() comes here in each frame of a carry, and this lets OnStartMoving go out just once.
  if (std::exchange(status_, status) == status) return;
  const bool isCarried = status == PlacementStatus::Relocating;
  if (isCarried) {
    SetKinematic(true);
    OnStartMoving.Raise();
  }
  for (const auto& [collider, wasEnabled] : colliders_) {
    if (collider) collider->SetEnabled(wasEnabled && !isCarried);
  }
}

void PlaceableObject::SetKinematic(bool isKinematic) {
  if (auto* body = Owner().Get<Rigidbody>()) body->isKinematic = isKinematic;
}

void PlaceableObject::ShowAllIn(const Ref<Material>& material) {
  if (auto* renderer = Owner().Get<Renderer>())
    std::ranges::fill(renderer->sharedMaterials, material);
}

/// People don't push it about.
void PlaceableObject::WhenTriggerEntered(Collider& other) {
  if (other.Owner().tag == "Player") SetKinematic(true);
}

void PlaceableObject::WhenTriggerLeft(Collider& other) {
  // A carried thing has to stay kinematic even when the player walks out of its trigger.
  if (other.Owner().tag == "Player" && status_ == PlacementStatus::Accommodated)
    SetKinematic(false);
}

void PlaceableObject::CalculateBounds() {
  Transform& own = GetTransform();
  // Bounds lie along the world's axes, so they match the thing's own box only while it is not
  // turned.
  if (!Same(own.Rotation(), Quaternion::identity)) {
    originalRotation_ = own.Rotation();
    own.SetRotation(Quaternion::identity);
    return LogWarning("Should rotate to identity before calculating bounds!", this);
  }
  const Bounds bounds = Ref(Owner().Get<Collider>())->GetBounds();
  colliderExtentsLocal = own.ToLocalVector(bounds.extents);
  colliderBoundsCenterLocal = own.ToLocalPoint(bounds.center);
}

// Has a rotation to give back only after CalculateBounds() has set the object straight; until then
// the stored one is identity.
void PlaceableObject::ReturnRotation() {
  GetTransform().SetRotation(originalRotation_);
}

}  // namespace zevrin::player::building
