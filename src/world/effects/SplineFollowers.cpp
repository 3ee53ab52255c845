/*
 * Turns a distance along a path into a place and a rotation, for single objects and for each
 * segment of a worm, and fits a beam to its end. The two single followers go the same way: ShareOf
 * wraps the distance round the path, SmoothDamp lets the rotation lag, and Place mixes in a
 * hand-animated transform. The speed of the spring lives in each follower, since SmoothDamp itself
 * keeps nothing. The worm and the beam work just before the drawing instead, and of these the beam
 * alone is put back.
 */
#include "world/effects/SplineFollowers.h"

#include <limits>

#include "engine/loop/Clock.h"

namespace zevrin::world::effects {

using namespace engine;

namespace {

// 25 metres on a path of 10 are 2.5 rounds, so the share is 0.5. A path without length gives 0
// instead of a division by zero.
float ShareOf(const SplineContainer& path, float distance) {
  const float length = path.Length();
  return length > 0 ? Repeat(distance / length, 1) : 0;
}

void Place(Transform& transform, Vector3 position, Quaternion rotation,
           const Ref<Transform>& animated, float share) {
  if (animated) {
    position = Lerp(position, animated->Position(), share);
    rotation = Lerp(rotation, animated->Rotation(), share);
  }
  transform.SetPositionAndRotation(position, rotation);
}

}  // namespace

// Smooths the four parts as plain numbers, then makes a unit quaternion of them again.
Quaternion SplineFollower::SmoothDamp(const Quaternion& rot, Quaternion target, Quaternion& deriv,
                                      float time) {
  const auto seconds = static_cast<float>(Clock::Delta());
  if (seconds <= 0) return rot;
  constexpr std::array kParts{&Quaternion::x, &Quaternion::y, &Quaternion::z, &Quaternion::w};
  // A quaternion and its negative are the same rotation. The sign picks the nearer of the two, or
  // the turn could go the long way round.
  const float sign = Dot(rot, target) > 0 ? 1 : -1;
  Quaternion result;
  for (const auto part : kParts) {
    result.*part = engine::SmoothDamp(rot.*part, sign * target.*part, deriv.*part, time,
                                      std::numeric_limits<float>::infinity(), seconds);
  }
  // Parts that have nearly cancelled out leave no direction to normalize.
  if (Dot(result, result) <= kSameSquared) return {};
  result = Normalized(result);
  const float outwards = Dot(deriv, result);  // would only change its length
  for (const auto part : kParts) deriv.*part -= result.*part * outwards;
  return result;
}

void SplineFollower::EachFrame() {
  const auto pointAt = [this](float ahead) {
    return splineContainer->Evaluate(ShareOf(*splineContainer, Distance + ahead)).position;
  };
  const Vector3 here = pointAt(0), ahead = pointAt(Prediction);
  const Vector3 before = Normalized(pointAt(Prediction - BankSampleDistance) - ahead);
  const Vector3 beyond = Normalized(pointAt(Prediction + BankSampleDistance) - ahead);
  const Vector3 forward = Normalized(ahead - here);
  // Flying along +z into a bend towards +x, the cross product of before and beyond points to -y,
  // and forward crossed with that gives +x, the inside of the bend. On a straight stretch the two
  // are opposite and their product is zero, so the target stays upright.
  const Vector3 bankUp = Cross(forward, Normalized(Cross(before, beyond)));

  Quaternion target = Quaternion::LookRotation(forward);
  if (!Same(bankUp, Vector3::zero)) {
    target = Lerp(target, Quaternion::LookRotation(forward, bankUp), BankContribution);
  }
  Transform& transform = GetTransform();
  Place(transform, here, SmoothDamp(transform.Rotation(), target, rotationVelocity_, SmoothTime),
        handAnimatedTransform, animationLerp);
}

float NpcSplineFollower::GetSplineTime(float distance) const {
  return ShareOf(*Spline, distance);
}

void NpcSplineFollower::EachFrame() {
  constexpr float kSmoothTime = 0.3f;
  const SplinePoint point = Spline->Evaluate(GetSplineTime(Distance));
  Transform& transform = GetTransform();
  const Quaternion rotation = SplineFollower::SmoothDamp(transform.Rotation(), point.Rotation(),
                                                         rotationVelocity_, kSmoothTime);
  Place(transform, point.position, rotation, HandAnimatedTransform, HandAnimationWeight);
}

void WormSplineFollower::BeforeDrawing() {
  if (!Spline) return;
  const float way = flipDirection ? -1 : 1;
  float number = 0;
  for (Transform* segment : GetTransform().Children()) {
    // With Distance 10 and PositionOffset 2, the segment with number 3 lies at 4, or at 16 if
    // flipped. Those that would lie before the start wait there.
    const SplinePoint point =
        Spline->AtDistance(std::max(0.0f, Distance - way * PositionOffset * number));
    segment->SetLocalScale(Vector3::one * (1 - ScaleOffset * number));
    segment->SetPositionAndRotation(point.position,
                                    Quaternion::LookRotation(point.tangent * way, point.up));
    ++number;
  }
}

void WormLazerBeam::BeforeDrawing() {
  if (!IsComplete()) return;
  // Both are read before Show overwrites them. A hit object at z = -12 then gives the beam a y
  // scale of 12.
  restScale_ = beamPivot->LocalScale();
  hitsAtRest_ = beamHitObj->IsActive();
  Show({restScale_.x, -beamHitObj->GetTransform().LocalPosition().z, restScale_.z}, hitting);
}

void WormLazerBeam::AfterDrawing() {
  if (IsComplete()) Show(restScale_, hitsAtRest_);
}

void WormLazerBeam::Show(const Vector3& scale, bool hits) {
  beamPivot->SetLocalScale(scale);
  beamHitObj->SetActive(hits);
  beamMissObj->SetActive(!hits);
}

}  // namespace zevrin::world::effects
