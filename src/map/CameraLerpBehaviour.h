#pragma once
#include "engine/scene/Types.h"
#include "engine/ui/Camera.h"

namespace zevrin::map {

/// Lets a camera's view become that of another, place and projection, and its own again.
class CameraLerpBehaviour : public engine::Component {
 public:
  engine::Ref<engine::Camera> mainCamera;
  engine::Ref<engine::Camera> targetCamera;
  float lerpSpeed = 0.1f;
  float mixFactor = 0;  // 0: its own view, 1: the target's
  engine::Event<> onStarted, onFinished;
  engine::Event<> onToggledON, onToggledOFF;  // after onFinished

  /// There or back, also from halfway.
  void ToggleCameraMatrixLerp(float speed);
  void ToggleCameraMatrixLerp(engine::Camera* target);
  void SetMixValue(float value) { mixFactor = value; }

 private:
  engine::Routine Blend(float speed);
  void RememberStart();
  void Apply();

  bool isLerpingToTarget_ = false;
  engine::Ref<engine::Camera> startCamera_;  // until the way back has ended
};
BOOST_DESCRIBE_STRUCT(CameraLerpBehaviour, (),
                      (mainCamera, targetCamera, lerpSpeed, mixFactor, onStarted, onFinished,
                       onToggledON, onToggledOFF, SetMixValue))

}  // namespace zevrin::map
