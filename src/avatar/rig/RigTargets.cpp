/*
 * Copies poses onto what leads a rig: one class writes its object's pose into a constraint late in
 * the frame, the others move their own object to a chosen source, both in the normal and in the
 * late update.
 */
#include "avatar/rig/RigTargets.h"

namespace zevrin::avatar::rig {

using namespace engine;

namespace {

void Follow(Transform& follower, const Ref<Transform>& source, float tilt = 0) {
  // Without a source the follower stays where it was.
  if (!source) return;
  follower.SetPositionAndRotation(source->Position(),
                                  source->Rotation() * Quaternion::Euler(tilt, 0, 0));
}

}  // namespace

void OverrideTransformConstraintTargetSetter::EachFrameLate() {
  overrideTransformConstraint->position = GetTransform().Position();
  overrideTransformConstraint->rotation = GetTransform().Angles();
}

void RPMHandGripTarget::SyncTransform() {
  if (gripTarget == GRIP_TARGET::HAND) {
    // The 90 degrees are about the tracked hand's own x axis.
    Follow(GetTransform(), handTrackingTarget, useGripTarget2 ? 0 : 90);
  } else if (gripTarget == GRIP_TARGET::CONTROLLER) {
    Follow(GetTransform(), useGripTarget2 ? controllerGripTarget2 : controllerGripTarget);
  }
}

void TransformVariants::SyncTransform() {
  // An index out of range, such as -1 or 3 of three variants, moves nothing.
  if (selectedVariant < 0 || selectedVariant >= std::ssize(variants)) return;
  Follow(GetTransform(), variants[static_cast<std::size_t>(selectedVariant)]);
}

}  // namespace zevrin::avatar::rig
