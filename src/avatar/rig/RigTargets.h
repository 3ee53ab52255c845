#pragma once
#include <vector>

#include "engine/animation/Rig.h"
#include "engine/text/Enumeration.h"

// What leads the targets of a rig's constraints.

namespace zevrin::avatar::rig {

/// Tells a constraint each frame where its own object is.
class OverrideTransformConstraintTargetSetter : public engine::Component {
 public:
  engine::Ref<engine::OverrideTransform> overrideTransformConstraint;

 protected:
  void EachFrameLate() override;
};
BOOST_DESCRIBE_STRUCT(OverrideTransformConstraintTargetSetter, (), (overrideTransformConstraint))

enum class GRIP_TARGET { CONTROLLER, HAND };
BOOST_DESCRIBE_ENUM(GRIP_TARGET, CONTROLLER, HAND)

/// Keeps the target of a hand on the tracked hand, or on one of two grips of the controller.
class RPMHandGripTarget : public engine::Component {
 public:
  GRIP_TARGET gripTarget = GRIP_TARGET::CONTROLLER;
  engine::Ref<engine::Transform> handTrackingTarget;
  engine::Ref<engine::Transform> controllerGripTarget;
  engine::Ref<engine::Transform> controllerGripTarget2;
  bool useGripTarget2 = false;  // with a tracked hand: it is not tilted by a quarter turn

  void SelectGripTarget(GRIP_TARGET variant) { gripTarget = variant; }
  void SelectHandGripTarget() { gripTarget = GRIP_TARGET::HAND; }
  void SelectControllerGripTarget() { gripTarget = GRIP_TARGET::CONTROLLER; }
  void SetAlterativeGrip(bool use) { useGripTarget2 = use; }

 protected:
  void EachFrame() override { SyncTransform(); }
  void EachFrameLate() override { SyncTransform(); }

 private:
  void SyncTransform();
};
BOOST_DESCRIBE_STRUCT(RPMHandGripTarget, (),
                      (gripTarget, handTrackingTarget, controllerGripTarget, controllerGripTarget2,
                       useGripTarget2, SelectGripTarget, SelectHandGripTarget,
                       SelectControllerGripTarget, SetAlterativeGrip))

/// Keeps its object where one of several others is. If that one isn't there, it stays.
class TransformVariants : public engine::Component {
 public:
  int selectedVariant = 0;
  std::vector<engine::Ref<engine::Transform>> variants;

  void SelectVariant(int variant) { selectedVariant = variant; }

 protected:
  void EachFrame() override { SyncTransform(); }
  void EachFrameLate() override { SyncTransform(); }

 private:
  void SyncTransform();
};
BOOST_DESCRIBE_STRUCT(TransformVariants, (), (selectedVariant, variants, SelectVariant))

}  // namespace zevrin::avatar::rig
