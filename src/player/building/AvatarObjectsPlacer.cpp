/*
 * Runs a builder's hand as two states, told apart by held_. With an empty hand each frame aims
 * anew and reports the target; with a full one it carries the thing along the view. Grab() is the
 * way in, PutDown() and ThrowAway() are the ways out, and both empty the hand before they call
 * anybody. Listeners may grab, drop or destroy things during an event, so references are tested
 * again after one.
 */
#include "player/building/AvatarObjectsPlacer.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"

namespace zevrin::player::building {

using namespace engine;

void AvatarObjectsPlacer::WhenEnabled() {
  // WhenDisabled() empties the hand, so this is for a thing that was grabbed while this was off.
  if (held_) held_->Owner().SetActive(true);
}

void AvatarObjectsPlacer::WhenDisabled() {
  isReadyForManipulations_ = false;
  CancelPlacement();
}

void AvatarObjectsPlacer::EachFrame() {
  isReadyForManipulations_ = false;
  if (held_) {
    onHasPlaceableObject.Raise(&held_->Owner());
    // A listener may just have emptied the hand.
    if (held_) Carry();
    return;
  }
  targeted_ = Aim();
  // While selecting, targeted_ stays set though the target is reported as lost, so callers have to
  // ask IsBuildObjectSelecting() as well.
  if (!targeted_ || isSelecting_) return onLostTarget.Raise();
  // Read before the event: a listener that grabs the target sets targeted_ to null.
  const bool canBeResized = targeted_->canBeResized;
  onTargeted.Raise(&targeted_->Owner());
  onCanBeResized.Raise(canBeResized);
  isReadyForManipulations_ = true;
}

PlaceableObject* AvatarObjectsPlacer::Aim() const {
  const auto hit = Physics::Raycast(GetTransform().Position(), GetTransform().Forward(),
                                    maxRaycastDistance, {raycastMask, Triggers::Ignored});
  // The component has to sit on the collider's own object; one on a parent is not found.
  auto* object = hit ? hit->collider->Owner().Get<PlaceableObject>() : nullptr;
  return object && object->IsEnabled() ? object : nullptr;
}

std::optional<CastHit> AvatarObjectsPlacer::FindSurface() const {
  for (const CastHit& hit :
       Physics::RaycastAll(GetTransform().Position(), GetTransform().Forward(), maxObjAwayDistance,
                           {raycastMask, Triggers::Ignored})) {
    // The held thing's own colliders are not a surface for it.
    if (hit.collider->GetTransform().IsBelowOrSame(held_->GetTransform())) continue;
    // A placeable that may not carry this thing is passed over, and the search goes on to what
    // lies behind it.
    if (hit.collider->Owner().tag != "Placeable" || held_->canBePlacedAtPlaceable) return hit;
  }
  return std::nullopt;
}

void AvatarObjectsPlacer::Carry() {
  const Transform& view = GetTransform();
  const auto surface = FindSurface();
  isOverSurface_ = surface.has_value();
  const Vector3 point =
      surface ? surface->point : view.Position() + view.Forward() * minObjAwayDistance;
  const Vector3 up = surface ? surface->normal : Vector3::up;
  Vector3 forward = ProjectOnPlane(view.Forward(), up);
  // The projection is then almost zero and would give LookRotation no direction.
  if (Length(forward) < 0.001f) forward = view.Up();  // he looks straight at the surface
  // Multiplied on the right, the builder's turn acts in the surface's frame, so a turn about up
  // goes about the normal. The 1 stands for being in the air: any distance above 0 shows the thing
  // as blocked.
  held_->Relocate(point, Quaternion::LookRotation(forward, up) * additionalRotation,
                  surface ? 0 : 1);
}

void AvatarObjectsPlacer::GrabNewObject(Ref<PlaceableObject> object) {
  if (held_ && object) return object->Remove();
  Grab(object, true);
}

void AvatarObjectsPlacer::Grab(Ref<PlaceableObject> object, bool isNew) {
  if (held_ || !object) return;
  LogInfo("_targetedObject " + object->Describe(), this);
  held_ = object;
  isNew_ = isNew;
  isOverSurface_ = false;
  targeted_ = nullptr;
  // Kept before Carry() can move it, for CancelPlacement() to put it back.
  takenFrom_ = object->GetTransform().Position();
  takenRotation_ = object->GetTransform().Rotation();
  isGrabbedObjectAccomodated_ = false;
  if (isNew) object->Owner().Send("SetJustMade", {true});
  if (isNew) Carry();  // away from where it was made, before anybody bumps into it
  onObjectGrab.Raise(&object->Owner());
}

void AvatarObjectsPlacer::RotateObject(float angle) {
  // With a speed of 100, an angle of 0.02 turns it by 2 degrees. Normalising keeps rounding errors
  // from adding up over many small turns.
  additionalRotation =
      Normalized(additionalRotation * Quaternion::AngleAxis(rotateSpeed * angle, Vector3::up));
}

void AvatarObjectsPlacer::AccomodateObject() {
  if (!held_ || !held_->IsActiveAndEnabled())
    return LogWarning("No active object to accomodate", this);
  // CanBePlaced() tests only the lean and the free space, so the surface is asked for separately,
  // as the last Carry() found it.
  if (!held_->CanBePlaced() || (needsSurface && !isOverSurface_))
    return LogWarning("placeableObject can't be placed here", this);
  PutDown();
}

void AvatarObjectsPlacer::CancelPlacement() {
  if (!held_) return;
  if (isNew_) {
    ThrowAway();
  } else {
    // Back in its old place it is not tested again, and onObjectPlaced is raised as for any other
    // placing.
    held_->GetTransform().SetPositionAndRotation(takenFrom_, takenRotation_);
    PutDown();
  }
  onLostTarget.Raise();
}

/// Whoever waits for it to be put down hears of that.
void AvatarObjectsPlacer::ThrowAway() {
  const auto object = std::exchange(held_, nullptr);
  isGrabbedObjectAccomodated_ = true;
  // Switched off first, so it is already inactive when the listeners of Accommodate() run. One of
  // them may destroy it, hence the test before Remove().
  object->Owner().SetActive(false);
  object->Accommodate();
  if (object) object->Remove();
}

/// The hand is empty first: a listener may switch this off, which would put the thing back.
void AvatarObjectsPlacer::PutDown() {
  const auto object = std::exchange(held_, nullptr);
  isGrabbedObjectAccomodated_ = true;
  if (isNew_) object->Owner().Send("SetJustMade", {false});
  object->Accommodate();
  if (object) onObjectPlaced.Raise(&object->Owner());
}

void AvatarObjectsPlacer::Rotate(int direction) {
  if (!isReadyForManipulations_ || !targeted_) return;
  const Vector3 axis = targeted_->rotateTowardsZ ? Vector3::forward : Vector3::up;
  targeted_->GetTransform().Turn(axis * (90.0f * direction));
  // It was not being carried, so this serves to raise OnAccomodated and tell listeners of the new
  // pose.
  targeted_->Accommodate();
}

void AvatarObjectsPlacer::Resize(int direction) {
  constexpr float kSmallest = 0.8f, kLargest = 15;  // lengths of the scale
  if (!isReadyForManipulations_ || !targeted_) return;
  const Vector3 scale = targeted_->GetTransform().LocalScale();
  // Tested before the step, so the last one may go past the limit: a length of 14.9 still grows to
  // about 15.6. A scale of 1 on each axis has a length of about 1.73.
  if (direction < 0 ? Length(scale) <= kSmallest : Length(scale) >= kLargest) return;
  targeted_->GetTransform().SetLocalScale(scale * (1 + 0.05f * direction));
  targeted_->Accommodate();
}

void AvatarObjectsPlacer::EnableObjectsSelect() {
  LogInfo("_placeableObject is null " + ToText(!held_), this);
  // False from Grab() until the thing is put down or thrown away, so selecting can't begin with a
  // full hand.
  if (isGrabbedObjectAccomodated_) SetSelecting(true);
}

void AvatarObjectsPlacer::SetSelecting(bool isSelecting) {
  isSelecting_ = isSelecting;
  LogInfo("[AvatarObjectPlacer] objectsSelectEnabled = " + ToText(isSelecting), this);
  onObjectsSelectMode.Raise(isSelecting);
}

}  // namespace zevrin::player::building
