#pragma once
#include "engine/math/AnimationCurve.h"
#include "engine/ui/VirtualCamera.h"

namespace zevrin::player::input {

/// Lets a person bring the view closer or take it away.
class BaseCameraZoom : public engine::Component {
 public:
  bool isInputAllowed = true;
  /// A step that has begun goes on to its end.
  virtual void AllowInput(bool isAllowed) { isInputAllowed = isAllowed; }

 protected:
  virtual void SetZoom() = 0;
};
BOOST_DESCRIBE_STRUCT(BaseCameraZoom, (), (isInputAllowed, AllowInput))

/// Sets how far a virtual camera stays behind, by the mouse wheel or by calls.
class CameraZoomVirtual : public BaseCameraZoom {
 public:
  engine::Ref<engine::VirtualCamera> virtualCamera;  // with a ThirdPersonFollow
  float minZoom = 1, maxZoom = 10;
  float startZoomValue = 0;
  float sensitivity = 10;  // for each notch
  engine::AnimationCurve dampSmoothCurve = engine::AnimationCurve::Linear();
  float dampSmoothTime = 0;       // of a step, seconds
  engine::Event<bool> onZoomMin;  // each frame of a step: whether it is as close as can be

  /// Begins a step from where it is now; further away if positive.
  void AddZoom(float zoomDiff);

 protected:
  void WhenCreated() override;
  void EachFrame() override;
  void SetZoom() override { stage_->cameraDistance = current_; }

 private:
  float Limited(float zoom) const { return std::max(minZoom, std::min(maxZoom, zoom)); }
  void Advance();

  engine::Ref<engine::ThirdPersonFollow> stage_;
  float current_ = 0, start_ = 0, target_ = 0;
  double startTime_ = 0;
};
BOOST_DESCRIBE_STRUCT(CameraZoomVirtual, (BaseCameraZoom),
                      (virtualCamera, minZoom, maxZoom, startZoomValue, sensitivity,
                       dampSmoothCurve, dampSmoothTime, onZoomMin, AddZoom))

/// Lets anybody zoom without knowing the camera: the steps go to the zooms of all enabled proxies.
class CameraZoomProxy : public engine::Component {
 public:
  engine::Ref<CameraZoomVirtual> cameraZoomVirtual;

  static engine::Event<float>& OnZoomChanged();
  static void AddZoom(float zoomDiff) { OnZoomChanged().Raise(zoomDiff); }
  /// For scenes, which can only call what an object has.
  void AddZoomByName(float zoomDiff) { AddZoom(zoomDiff); }

 protected:
  void WhenEnabled() override { OnZoomChanged().Add(this, &CameraZoomProxy::Forward); }
  void WhenDisabled() override { OnZoomChanged().Remove(this, &CameraZoomProxy::Forward); }

 private:
  void Forward(float zoomDiff);
};
BOOST_DESCRIBE_STRUCT(CameraZoomProxy, (), (cameraZoomVirtual))

}  // namespace zevrin::player::input
