#pragma once
#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"

// Components that look for what a scene file can't refer to.

namespace zevrin::ui::utility {

/// Tells which the main camera is, when it is enabled and when it is asked.
class FindMainCameraBehaviour : public engine::Component {
 public:
  engine::Event<engine::Camera*> onMainCameraFound;  // also when there is none
  engine::Event<engine::SceneObject*> onMainCameraObjectFound;
  engine::Event<engine::Transform*> onMainCameraTransformFound;

  void FindActiveMainCamera();

 protected:
  void WhenEnabled() override { FindActiveMainCamera(); }
};
BOOST_DESCRIBE_STRUCT(FindMainCameraBehaviour, (),
                      (onMainCameraFound, onMainCameraObjectFound, onMainCameraTransformFound,
                       FindActiveMainCamera))

/// Tells of the object at a path, if there is one.
class GameObjectReferenceFinder : public engine::Component {
 public:
  engine::Ref<engine::Transform> root;  // none: its own object
  std::string path = "child/target";
  bool findOnStart = true;
  engine::Event<engine::Transform*> onTransformFound;
  engine::Event<engine::SceneObject*> onGameObjectFound;

  void FindByPath();

 protected:
  void WhenStarted() override {
    if (findOnStart) FindByPath();
  }
};
BOOST_DESCRIBE_STRUCT(GameObjectReferenceFinder, (),
                      (root, path, findOnStart, onTransformFound, onGameObjectFound, FindByPath))

/// Ends the event systems of the open scenes, except for those at and below its object.
class EventSystemHelper : public engine::Component {
 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(EventSystemHelper, (), ())

}  // namespace zevrin::ui::utility
