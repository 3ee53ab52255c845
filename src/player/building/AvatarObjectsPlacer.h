#pragma once
#include <optional>

#include "engine/physics/Physics.h"
#include "player/ObjectsPlacer.h"
#include "player/building/PlaceableObject.h"

namespace zevrin::player::building {

/// A builder's hand. It aims along its object's forward axis, takes up what it aims at, carries
/// that over the surface which it then aims at, and puts it down where it fits.
class AvatarObjectsPlacer : public ObjectsPlacer {
 public:
  engine::Event<bool> onObjectsSelectMode;  // whether the palette is to be seen
  engine::Event<engine::SceneObject*> onObjectGrab;
  engine::Event<engine::SceneObject*> onObjectPlaced;  // or put back
  // In each frame: something is held; or aimed at, and whether it can be resized; or neither.
  engine::Event<engine::SceneObject*> onHasPlaceableObject;
  engine::Event<engine::SceneObject*> onTargeted;
  engine::Event<bool> onCanBeResized;
  engine::Event<> onLostTarget;

  engine::LayerMask raycastMask = engine::LayerMask::all;
  float minObjAwayDistance = 0;     // where a held thing hangs while there is no surface
  float maxObjAwayDistance = 100;   // of a surface
  float maxRaycastDistance = 2.5f;  // of what it takes up
  float rotateSpeed = 100;          // degrees for each unit of RotateObject()
  bool needsSurface = false;        // it puts nothing down in the air
  /// How the builder has turned what he holds. It goes for the next thing, too.
  engine::Quaternion additionalRotation = engine::Quaternion::identity;

  bool HasPlaceableObject() const override { return static_cast<bool>(held_); }
  bool HasTargetedObject() const override { return static_cast<bool>(targeted_); }
  bool IsBuildObjectSelecting() const override { return isSelecting_; }

  /// Only with an empty hand.
  void GrabObject(engine::Ref<PlaceableObject> object) { Grab(object, false); }
  /// The same with a thing that has just been made. It goes away if it is not put down, and at once
  /// when the hand is not empty.
  void GrabNewObject(engine::Ref<PlaceableObject> object);
  void GrabTargetedObject() override { GrabObject(targeted_); }
  void RotateObject(float angle) override;
  void AccomodateObject() override;
  /// Puts what is held back to where it was taken; a new thing goes away.
  void CancelPlacement();
  /// Leaves what is held where it is, whether it fits there or not.
  void PutDown();

  // Of what it aims at: by a quarter turn, by 5 percent.
  void RotateLeft() { Rotate(-1); }
  void RotateRight() { Rotate(1); }
  void ResizeMinus() { Resize(-1); }
  void ResizePlus() { Resize(1); }
  /// Does nothing: things are taken away by their own Remove().
  void DestroyPlaceable() {}

  /// Not between taking something up and the next AccomodateObject() that succeeds.
  void EnableObjectsSelect();
  void DisableObjectsSelect() { SetSelecting(false); }
  void SwitchObjectsSelect() { isSelecting_ ? DisableObjectsSelect() : EnableObjectsSelect(); }

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  PlaceableObject* Aim() const;
  std::optional<engine::CastHit> FindSurface() const;
  void Grab(engine::Ref<PlaceableObject> object, bool isNew);
  void Carry();
  void ThrowAway();
  void Rotate(int direction);
  void Resize(int direction);
  void SetSelecting(bool isSelecting);

  engine::Ref<PlaceableObject> held_, targeted_;
  engine::Vector3 takenFrom_;
  engine::Quaternion takenRotation_;
  bool isReadyForManipulations_ = false;
  bool isGrabbedObjectAccomodated_ = true;
  bool isNew_ = false;          // what is held
  bool isOverSurface_ = false;  // it, too
  bool isSelecting_ = false;
};
BOOST_DESCRIBE_STRUCT(AvatarObjectsPlacer, (),
                      (onObjectsSelectMode, onObjectGrab, onObjectPlaced, onHasPlaceableObject,
                       onTargeted, onCanBeResized, onLostTarget, raycastMask, minObjAwayDistance,
                       maxObjAwayDistance, maxRaycastDistance, rotateSpeed, needsSurface,
                       additionalRotation, HasTargetedObject, GrabObject, GrabTargetedObject,
                       RotateObject, AccomodateObject, CancelPlacement, RotateLeft, RotateRight,
                       ResizeMinus, ResizePlus, DestroyPlaceable, EnableObjectsSelect,
                       DisableObjectsSelect, SwitchObjectsSelect))

}  // namespace zevrin::player::building
