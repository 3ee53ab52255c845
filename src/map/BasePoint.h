#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::map {

/// Something on the map that faces the camera and grows as that rises, so that it stays in sight.
class BasePoint : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> pivot;  // the part that does
  bool isUpdate = true;
  float moveToCamera = 15;  // so that the ground doesn't hide it
  float maxSize = 10;       // times its own
  // Heights of the camera above it, between which it grows.
  float minDistance = 200;
  float maxDistance = 10000;

  /// It takes on the size that the first one had.
  void SetNewPivot(engine::SceneObject* other);

 protected:
  void WhenStarted() override;
  void EachFrameLate() override;

 private:
  engine::Vector3 pivotLocalPositionStart_;
  float startScale_ = 1;
};
BOOST_DESCRIBE_STRUCT(BasePoint, (),
                      (pivot, isUpdate, moveToCamera, maxSize, minDistance, maxDistance,
                       SetNewPivot))

class BasePointBehaviour : public BasePoint {};
BOOST_DESCRIBE_STRUCT(BasePointBehaviour, (BasePoint), ())

}  // namespace zevrin::map
