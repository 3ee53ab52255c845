/*
 * Blends a camera's projection and place towards another camera's and back, one step in each
 * frame. A toggle turns the direction round, stops the running blend and starts a new one from the
 * current mixFactor. The start is kept in a switched-off camera, which both directions mix from,
 * until a way back has ended.
 */
#include "map/CameraLerpBehaviour.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::map {

using engine::Format, engine::LogInfo;

void CameraLerpBehaviour::ToggleCameraMatrixLerp(float speed) {
  isLerpingToTarget_ = !isLerpingToTarget_;
  StopRoutines();
  StartRoutine(Blend(speed));
}

void CameraLerpBehaviour::ToggleCameraMatrixLerp(engine::Camera* target) {
  targetCamera = target;
  ToggleCameraMatrixLerp(lerpSpeed);
}

engine::Routine CameraLerpBehaviour::Blend(float speed) {
  const bool isToTarget = isLerpingToTarget_;
  const char* way = isToTarget ? "to target" : "in reverse";
  const float goal = isToTarget ? 1 : 0;
  LogInfo(Format("Start Camera Lerp {0} mixFactor: {1}", way, mixFactor), this);
  onStarted.Raise();
  // After a turn halfway the old start is still there and must stay, since the main camera is then
  // somewhere in between.
  if (!startCamera_) RememberStart();

  for (float share = 0; std::abs(mixFactor - goal) > 0.00001f;) {
    // The share grows while the distance shrinks, so the blend isn't linear. With speed 0.1 and
    // frames of 0.02 seconds the shares are 0.002, 0.004 and so on, and mixFactor goes from 0 to
    // 0.002, then to about 0.006.
    share += static_cast<float>(engine::Clock::Delta()) * speed;
    mixFactor = engine::Lerp(mixFactor, goal, share);
    Apply();
    co_await engine::NextFrame();
  }
  mixFactor = goal;
  Apply();
  mainCamera->CopySettings(isToTarget ? *targetCamera : *startCamera_);
  LogInfo(Format("Finish Camera Lerping {0} mixFactor: {1}", way, mixFactor), this);
  if (!isToTarget) Destroy(&std::exchange(startCamera_, nullptr)->Owner());
  onFinished.Raise();
  (isToTarget ? onToggledON : onToggledOFF).Raise();
}

void CameraLerpBehaviour::RememberStart() {
  auto& object = engine::SceneObject::Make("TempCamera");
  object.SetActive(false);
  const auto& place = mainCamera->GetTransform();
  object.GetTransform().SetPositionAndRotation(place.Position(), place.Rotation());
  startCamera_ = &object.Add<engine::Camera>();
  startCamera_->CopySettings(*mainCamera);
}

void CameraLerpBehaviour::Apply() {
  auto projection = startCamera_->Projection();
  const auto wanted = targetCamera->Projection();
  for (std::size_t i = 0; i < projection.m.size(); ++i) {
    // Mixing the matrices number by number also leads from a perspective view to an orthographic
    // one.
    projection.m[i] = engine::Lerp(projection.m[i], wanted.m[i], mixFactor);
  }
  mainCamera->SetProjection(projection);
  const auto &from = startCamera_->GetTransform(), &to = targetCamera->GetTransform();
  mainCamera->GetTransform().SetPositionAndRotation(
      Lerp(from.Position(), to.Position(), mixFactor),
      Lerp(from.Rotation(), to.Rotation(), mixFactor));
}

}  // namespace zevrin::map
