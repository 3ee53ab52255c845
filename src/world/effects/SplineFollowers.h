#pragma once
#include "engine/animation/Spline.h"
#include "engine/scene/SceneObject.h"
#include "world/effects/RenderTimeBehaviour.h"

namespace zevrin::world::effects {

// None of these goes on by itself: the scene sets their `Distance`, in metres along the path.

/// Flies its object along a path, round and round: it looks ahead and leans into bends.
class SplineFollower : public engine::Component {
 public:
  engine::Ref<engine::SplineContainer> splineContainer;
  float Distance = 0;
  float Prediction = 0;          // metres that it looks ahead
  float BankSampleDistance = 0;  // metres to both sides of that, by which the bend is measured
  float BankContribution = 0;    // 0: upright, 1: its top to the inside of the bend
  float SmoothTime = 0;          // seconds that its turning lags
  engine::Ref<engine::Transform> handAnimatedTransform;
  float animationLerp = 0;  // how much that one's place counts

  /// This frame's step of a spring between rotations. The caller keeps `deriv` from step to step.
  static engine::Quaternion SmoothDamp(const engine::Quaternion& rot, engine::Quaternion target,
                                       engine::Quaternion& deriv, float time);

 protected:
  void EachFrame() override;

 private:
  engine::Quaternion rotationVelocity_;
};
BOOST_DESCRIBE_STRUCT(SplineFollower, (),
                      (splineContainer, Distance, Prediction, BankSampleDistance, BankContribution,
                       SmoothTime, handAnimatedTransform, animationLerp))

/// Carries its object along a path, round and round, turned as the path is.
class NpcSplineFollower : public engine::Component {
 public:
  engine::Ref<engine::SplineContainer> Spline;
  float Distance = 0;
  engine::Ref<engine::Transform> HandAnimatedTransform;
  float HandAnimationWeight = 0;  // how much that one's place counts

  /// The share of the path at which one is after so many metres.
  float GetSplineTime(float distance) const;

 protected:
  void EachFrame() override;

 private:
  engine::Quaternion rotationVelocity_;
};
BOOST_DESCRIBE_STRUCT(NpcSplineFollower, (),
                      (Spline, Distance, HandAnimatedTransform, HandAnimationWeight))

/// Lays its children along a path as the segments of a worm, the first one its head.
class WormSplineFollower : public RenderTimeBehaviour {
 public:
  engine::Ref<engine::SplineContainer> Spline;
  float Distance = 0;
  float PositionOffset = 0;  // metres from segment to segment
  float ScaleOffset = 0;     // what each is smaller than the one before
  bool flipDirection = false;

 protected:
  void BeforeDrawing() override;
};
BOOST_DESCRIBE_STRUCT(WormSplineFollower, (),
                      (Spline, Distance, PositionOffset, ScaleOffset, flipDirection))

/// While frames are drawn, stretches a beam to where it ends, and shows that it hits or misses.
class WormLazerBeam : public RenderTimeBehaviour {
 public:
  bool hitting = false;
  engine::Ref<engine::Transform> beamPivot;     // stretched along its y
  engine::Ref<engine::SceneObject> beamHitObj;  // as far as this lies along its parent's -z
  engine::Ref<engine::SceneObject> beamMissObj;

 protected:
  void BeforeDrawing() override;
  void AfterDrawing() override;

 private:
  bool IsComplete() const { return beamPivot && beamHitObj && beamMissObj; }
  void Show(const engine::Vector3& scale, bool hits);

  engine::Vector3 restScale_;
  bool hitsAtRest_ = false;
};
BOOST_DESCRIBE_STRUCT(WormLazerBeam, (), (hitting, beamPivot, beamHitObj, beamMissObj))

}  // namespace zevrin::world::effects
