#pragma once
#include "engine/physics/LayerMask.h"
#include "engine/scene/Listed.h"
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"

namespace engine {

/// A place to look from. A camera with a CameraBrain is where the one is that counts, so a scene
/// changes the view by activating and deactivating objects.
class VirtualCamera : public Listed<VirtualCamera> {
 public:
  int priority = 10;
  Ref<Transform> follow;  // for a ThirdPersonFollow on its object

  /// Of the enabled ones that with the highest priority, and of equals the last to be enabled.
  static VirtualCamera* Live();
};
BOOST_DESCRIBE_STRUCT(VirtualCamera, (), (priority, follow))

/// Keeps a virtual camera behind what that follows, looking the same way, and in front of whatever
/// solid stands between the two.
class ThirdPersonFollow : public Component {
 public:
  Vector3 shoulderOffset;  // in the axes of what is followed
  float cameraDistance = 2;
  float pitch = 0;                       // degrees further down
  LayerMask obstacles = LayerMask::all;  // on other layers, what is in the way doesn't matter

  void Place(const Transform& followed);
};
BOOST_DESCRIBE_STRUCT(ThirdPersonFollow, (), (shoulderOffset, cameraDistance, pitch, obstacles))

/// Takes its object to the live virtual camera, after everything else has moved. While there is
/// none it leaves it alone.
class CameraBrain : public Component {
 protected:
  void EachFrameLate() override;
};

}  // namespace engine
