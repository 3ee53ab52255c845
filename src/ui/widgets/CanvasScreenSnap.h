#pragma once
#include <optional>

#include "engine/ui/Camera.h"
#include "engine/ui/RectTransform.h"

namespace zevrin::ui::widgets {

/// Brings a board of the world up before a camera, as large as fits the view, and back again. It
/// hangs on the camera meanwhile. Either way can be turned round at any moment.
class CanvasScreenSnap : public engine::Component {
 public:
  engine::Event<> onStartSnapping, onStartReturning;
  engine::Event<> onSnapped, onReturned;  // in every frame that it is there

  engine::Ref<engine::Camera> cam;  // none: the main one
  float nearClipDistance = 0;       // from the camera; raised to where that begins to see
  float snapSpeed = 1;              // ways a second

  void SnapToCurrentCamera() { SnapToCamera(cam); }
  void SnapToCamera(engine::Ref<engine::Camera> camera);
  void SnapToOrigin();
  void SnapToggle();

  /// From its arrival at the camera until it is home again.
  bool IsSnapped() const { return snapped_; }

 protected:
  void WhenStarted() override { RememberHome(); }
  void EachFrameLate() override;

 private:
  enum class SnapState { None, Snapping, Returning };
  struct Home {
    engine::Vector3 position, scale;  // local
    engine::Quaternion rotation;
    engine::Vector2 size;  // of its rectangle, scaled
  };

  void RememberHome();
  void HangOnCamera();
  void Advance();
  void Place();

  SnapState state_ = SnapState::None;
  float progressTime_ = 0;  // 0: at home, 1: at the camera
  bool snapped_ = false;
  std::optional<Home> home_;
  engine::Ref<engine::Transform> originalParent_;
  engine::Ref<engine::SceneObject> carrier_;
};
BOOST_DESCRIBE_STRUCT(CanvasScreenSnap, (),
                      (onStartSnapping, onStartReturning, onSnapped, onReturned, cam,
                       nearClipDistance, snapSpeed, SnapToCurrentCamera, SnapToCamera, SnapToOrigin,
                       SnapToggle, IsSnapped))

}  // namespace zevrin::ui::widgets
