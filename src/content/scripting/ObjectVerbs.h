#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/scene/SceneObject.h"

// Small things that a scene's wiring does to its objects.

namespace zevrin::content::scripting {

/// Shows other objects in place of the usual ones, for six seconds.
class ObjectsToggleWithDelayHandler : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SceneObject>> _initialListOfObjects;
  std::vector<engine::Ref<engine::SceneObject>> _listOfObjectsToBeShown;

  void ManageObjectsWithDelay();

 private:
  void Show(bool shown);
  engine::Routine ReverseLater();
};
BOOST_DESCRIBE_STRUCT(ObjectsToggleWithDelayHandler, (),
                      (_initialListOfObjects, _listOfObjectsToBeShown, ManageObjectsWithDelay))

class ObjectsMoverToTarget : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> _targetGameObject;
  engine::Vector3 _offset;  // in the world

  /// Turns its object as the target is turned, too.
  void MoveToTargetWithOffset();
  void ScaleObjectByParam(float delta);
};
BOOST_DESCRIBE_STRUCT(ObjectsMoverToTarget, (),
                      (_targetGameObject, _offset, MoveToTargetWithOffset, ScaleObjectByParam))

/// Switches an object: at first as the scene says, unless somebody has been quicker.
class GameObjectEnabler : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> enablingObject;
  bool initialStatus = false;
  bool isWasEnabledBeforeAwake = false;

  void EnableMe(bool enabled);
  void SetEnable() { EnableMe(true); }
  void SetDisable() { EnableMe(false); }

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(GameObjectEnabler, (),
                      (enablingObject, initialStatus, isWasEnabledBeforeAwake, EnableMe, SetEnable,
                       SetDisable))

/// Turns its object by a step in each frame, however long that is.
class SimpleTransformRotate : public engine::Component {
 public:
  float speed = 0;  // degrees
  engine::Vector3Int axis;

 protected:
  void WhenCreated() override { rotation_ = GetTransform().LocalRotation(); }
  void EachFrame() override;

 private:
  engine::Quaternion rotation_;
};
BOOST_DESCRIBE_STRUCT(SimpleTransformRotate, (), (speed, axis))

}  // namespace zevrin::content::scripting
