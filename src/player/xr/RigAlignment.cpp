/*
 * Keeps a rig and a body in line with a head that moves by itself. In each late frame
 * XROriginMover first pulls the origin back into the shell, then measures the camera's level
 * offset, and with it either enters the limited state or reports on it. That state, hitLimit_,
 * also shrinks the radius and the tolerance, and with freezeOnLimit it holds the origin in place.
 * The two smaller components work by themselves in each frame.
 */
#include "player/xr/RigAlignment.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/View.h"

namespace zevrin::player::xr {

using namespace engine;

namespace {

constexpr double kSecondsToFindTheHead = 1;
constexpr float kTolerableSeconds = 0.01f;
constexpr float kLeastHeight = 0.1f;

// The part of a way that lies past a length, and exactly zero within it, which KeepInsideShell()
// relies on. A way of 0.8 m and a length of 0.6 leave 0.2.
Vector3 Beyond(const Vector3& way, float length) {
  return Normalized(way) * std::max(0.f, Length(way) - length);
}

}  // namespace

void XROriginMover::WhenEnabled() {
  View::OnBeginFrame().Add(this, &XROriginMover::FreezePositionIfLimited);
  CallLater(characterHeightMatching ? &XROriginMover::MatchCameraWithHead
                                    : &XROriginMover::MatchCameraWithRealHeight,
            kSecondsToFindTheHead);
}

void XROriginMover::WhenDisabled() {
  View::OnBeginFrame().Remove(this, &XROriginMover::FreezePositionIfLimited);
}

void XROriginMover::MatchCameraWithRealHeight() {
  if (!xrOrigin_) return;
  const Vector3 position = GetTransform().LocalPosition();
  // Sets just the height to zero, so the origin keeps its place on the ground.
  GetTransform().SetLocalPosition({position.x, 0, position.z});
}

void XROriginMover::MatchCameraWithHead() {
  GetTransform().Move(-GetCameraOffset());
}

void XROriginMover::FreezePositionIfLimited() {
  if (freezeOnLimit && hitLimit_) GetTransform().SetPosition(frozenPosition_);
}

Vector3 XROriginMover::GetCameraOffset() const {
  // Zero stands for "unknown" too, so MatchCameraWithHead() moves nothing while a reference is
  // missing.
  if (FindMissing()) return Vector3::zero;
  return Head()->Position() - cameraDesiredTransform->Position();
}

Vector3 XROriginMover::LevelOffset() const {
  return ProjectOnPlane(GetCameraOffset(), GetTransform().Up());
}

Vector3 XROriginMover::GetCameraExcessiveOffset() const {
  return Beyond(LevelOffset(), headPositionTolerance * LimitFactor());
}

Vector3 XROriginMover::ProjectPointOnLimit(Vector3& excessiveVector, const Vector3& pointPosition,
                                           const Vector3& sphereCenter, const Vector3& up) const {
  const Vector3 rise = Project(pointPosition - sphereCenter, up);
  const Vector3 center = sphereCenter + rise;
  // The height counts from the bottom of the ball, hence the added radius. With a radius of 0.3
  // and a rise of 0.18 it is 0.48, and the section is sqrt(0.12 * 0.48) = 0.24.
  const float section = CalculateSectionRadius(CurrentRadius(), Length(rise) + CurrentRadius());
  const Vector3 direction = Normalized(pointPosition - center);
  const float ahead = Dot(direction, pivotTransform->Forward());
  // With an excentricity of 0.2 the factor is 1 straight ahead, 0.6 to the side and 0.2 behind.
  // minimumRadius applies before it, so the result can be smaller than that.
  const float radius = std::max(section, minimumRadius) * map(ahead, -1, 1, excentricity, 1);
  excessiveVector = Beyond(pointPosition - center, radius);
  return center + direction * radius;
}

float XROriginMover::CalculateSectionRadius(float sphereRadius, float sectionHeight) {
  // Above the ball there is no circle, and the root would be of a negative number. The tiny
  // positive radius gives way to minimumRadius in ProjectPointOnLimit().
  if (sectionHeight > 2 * sphereRadius) return std::numeric_limits<float>::denorm_min();
  return std::sqrt((2 * sphereRadius - sectionHeight) * sectionHeight);
}

float XROriginMover::map(float x, float inMin, float inMax, float outMin, float outMax) {
  return (x - inMin) * (outMax - outMin) / (inMax - inMin) + outMin;
}

const char* XROriginMover::FindMissing() const {
  if (!xrOrigin_) return "xrOrigin";
  if (!xrOrigin_->camera) return "xrOrigin.Camera";
  return cameraDesiredTransform ? nullptr : "cameraDesiredTransform";
}

void XROriginMover::EachFrameLate() {
  // The steps below use the head and the desired transform without asking again, so this has to
  // come first.
  if (const char* missing = FindMissing()) {
    return LogError("[XROriginMover] " + std::string(missing) + " == null", this);
  }
  KeepInsideShell();
  // One or the other, so the frame in which the limit begins raises no event.
  hitLimit_ ? Report(LevelOffset()) : BeginLimitIfBeyond(LevelOffset());
  FreezePositionIfLimited();
}

void XROriginMover::KeepInsideShell() {
  if (!pivotTransform) return;
  const Vector3 excess = Beyond(Head()->Position() - pivotTransform->Position(), HardLimit());
  if (excess != Vector3::zero) GetTransform().Move(-excess);
}

void XROriginMover::BeginLimitIfBeyond(const Vector3& offset) {
  const float ahead = Dot(offset, cameraDesiredTransform->Forward());  // metres
  // With a tolerance of 0.1, an offset to the side may reach (0 + 1) * 0.1 / 2 = 0.05 m; one ahead
  // may be slightly longer, one behind slightly shorter.
  if (Length(offset) <= map(ahead, -1, 1, 0, headPositionTolerance)) return;
  hitLimit_ = true;
  hitLimitDelay_ = kTolerableSeconds;
  // Taken after KeepInsideShell() has moved the origin, so it is held at the corrected place.
  frozenPosition_ = GetTransform().Position();
}

void XROriginMover::Report(const Vector3& offset) {
  if (Length(offset) < errorTolerance) {
    onExessiveOffsetTolerable.Raise();
    // Intolerable frames neither use up this time nor refill it.
    hitLimitDelay_ -= static_cast<float>(Clock::Delta());
    hitLimit_ = hitLimitDelay_ > 0;
    return onExcessiveOffsetUpdate.Raise(Vector3::zero);
  }
  // With both tolerances at 0.1, an offset that gets this far is told at full length 1.
  Vector3 told = Normalized(offset) * Clamp01(Length(offset) / headPositionTolerance);
  if (convertToLocalSpace) told = Head()->ToLocalDirection(told);
  onExessiveOffsetIntolerable.Raise();
  onExcessiveOffsetUpdate.Raise(told);
}

void XROriginOffset::EachFrame() {
  if (!headTransform || !Head()) return;
  const Vector3 way = headTransform->Position() - Head()->Position();
  // Goes the whole way, height included, and not just the part beyond the threshold.
  if (Length(way) > raduisThreshold) GetTransform().Move(way);
}

void XRHeightFloorAdjustment::EachFrame() {
  if (!characterController || !floor || !head) return;
  auto* capsule = characterController->Owner().Get<CapsuleCollider>();
  if (!capsule) return;
  const float height = std::max(kLeastHeight, head->Position().y - floor->Position().y);
  capsule->SetHeight(height);
  // Half the height as centre keeps the lower end at 0 while the capsule grows: 1.7 m puts it at
  // 0.85.
  capsule->SetCenter({capsule->Center().x, height / 2, capsule->Center().z});
}

}  // namespace zevrin::player::xr
