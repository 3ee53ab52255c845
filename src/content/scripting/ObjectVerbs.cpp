/*
 * Switches, moves, scales and turns objects of a scene, either when wiring calls or once in each
 * frame.
 */
#include "content/scripting/ObjectVerbs.h"

#include "engine/core/Console.h"

namespace zevrin::content::scripting {

constexpr double kShownSeconds = 6;

void ObjectsToggleWithDelayHandler::ManageObjectsWithDelay() {
  Show(true);
  StartRoutine(ReverseLater());
}

void ObjectsToggleWithDelayHandler::Show(bool shown) {
  // Empty entries are skipped. The second list is handled last, so an object that is in both ends
  // up as that list wants it.
  for (const auto& object : _initialListOfObjects) {
    if (object) object->SetActive(!shown);
  }
  for (const auto& object : _listOfObjectsToBeShown) {
    if (object) object->SetActive(shown);
  }
}

engine::Routine ObjectsToggleWithDelayHandler::ReverseLater() {
  co_await engine::Delay(kShownSeconds);
  Show(false);
}

void ObjectsMoverToTarget::MoveToTargetWithOffset() {
  if (!_targetGameObject) {
    return engine::LogWarning(
        "[ObjectsMoverToTarget] Target GameObject is not assigned for " + Owner().name, this);
  }
  const auto& target = _targetGameObject->GetTransform();
  // The offset is added along the axes of the world: a target at (1, 0, 0) with an offset of (0,
  // 2, 0) gives (1, 2, 0), whichever way the target is turned.
  GetTransform().SetPositionAndRotation(target.Position() + _offset, target.Rotation());
}

void ObjectsMoverToTarget::ScaleObjectByParam(float delta) {
  // Works on the present scale, so calls multiply: 2 and then 0.5 gives the old size back, but
  // after 0 no later call can.
  GetTransform().SetLocalScale(GetTransform().LocalScale() * delta);
}

void GameObjectEnabler::WhenCreated() {
  if (!isWasEnabledBeforeAwake) enablingObject->SetActive(initialStatus);
}

void GameObjectEnabler::EnableMe(bool enabled) {
  isWasEnabledBeforeAwake = true;  // first: this may be what creates it
  enablingObject->SetActive(enabled);
}

void SimpleTransformRotate::EachFrame() {
  const engine::Vector3 step{speed * axis.x, speed * axis.y, speed * axis.z};
  // The sum is kept in rotation_ and not read back, so a turn given by others is overwritten in
  // the next frame. With speed 2 and axis (0, 1, 0), 60 frames make 120 degrees.
  rotation_ = engine::Quaternion::Euler(EulerAngles(rotation_) + step);
  GetTransform().SetLocalRotation(rotation_);
}

}  // namespace zevrin::content::scripting
