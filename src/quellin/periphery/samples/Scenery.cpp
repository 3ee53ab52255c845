/*
 * Moves, turns and announces objects of the scenery, each component working from its own
 * transform. The platform first advances its clock in each physics step and then derives its
 * position from it, so the position never adds up errors.
 */
#include "quellin/periphery/samples/Scenery.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/Shader.h"

namespace quellin::periphery::samples {

using engine::Vector3;

void FloatingPlatform::WhenCreated() {
  start_ = GetTransform().Position();
  idleTimer_ = idleDelay;
}

void FloatingPlatform::EachPhysicsStep() {
  Advance(static_cast<float>(engine::Clock::FixedDelta()));
  // On the way back the time is mirrored before the curve sees it: a timer of 0.25 is evaluated at
  // 0.75.
  const float share = curve.Evaluate(pingPong && isReturning_ ? 1 - timer : timer);
  if (!spline) return GetTransform().SetPosition(start_ + moveOffset * engine::Clamp01(share));
  const auto point = spline->Evaluate(share);
  GetTransform().SetPosition(point.position);
  // A zero tangent has no direction to look along, so the last rotation stays.
  if (rotateAlongSpline && point.tangent != Vector3::zero) {
    GetTransform().SetRotation(engine::Quaternion::LookRotation(point.tangent));
  }
}

void FloatingPlatform::Advance(float seconds) {
  if (idleTimer_ > 0) {
    idleTimer_ -= seconds;
    return;
  }
  timer += seconds / moveTime;
  if (timer < 1) return;
  // Turning round at 0 keeps a returning platform where it is, as 1 - 0 is the far end. What the
  // timer ran beyond 1 is dropped.
  timer = 0;
  if (pingPong) isReturning_ = !isReturning_;
  idleTimer_ = idleDelay;
}

void CameraFacing::EachFrameLate() {
  // The search is repeated in each frame until there is a camera.
  if (!camera_) {
    const auto cameras = engine::Camera::All();
    if (cameras.empty()) return;
    camera_ = cameras.front();
  }
  GetTransform().SetRotation(camera_->GetTransform().Rotation());
}

void ShaderGlobalVectorSetter::WhenStarted() {
  const Vector3 forward = GetTransform().Forward();
  engine::Shader::SetGlobalVector("_GlobalNormals", {forward.x, forward.y, forward.z, 0});
}

void EngineEventsBehaviour::WhenDisabled() {
  engine::LogInfo("OnDisable " + Owner().name, &Owner());
  onDisable.Raise();
}

}  // namespace quellin::periphery::samples
