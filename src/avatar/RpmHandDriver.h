#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "avatar/HandTrackingEvents.h"
#include "engine/animation/Animator.h"

namespace zevrin::avatar {

struct JointReference {
  HandJoint joint;
  engine::Ref<engine::Transform> bone;
  engine::Pose atRest;  // seen from the bone above
};

/// Moves the bones of an avatar's hand joint by joint while the hand is tracked. Otherwise the
/// animator on the hand bone does that.
class RpmHandDriver : public engine::Component {
 public:
  /// "LeftHand" or "RightHand" of the model. A scene may name it; later, see SetupFromBone().
  engine::Ref<engine::Transform> handBone;
  engine::Ref<HandTrackingEvents> handTrackingEvents;    // none: somebody else writes the poses
  std::vector<JointReference> jointTransformReferences;  // the joints that the model has

  /// Where the joints are to be, each beside its reference, seen from the bone above. Whoever
  /// tracks the hand writes them.
  std::vector<engine::Pose> JointLocalPoses;

  /// Switches itself on for a hand. Without one it switches itself off in the next frame.
  void SetupFromBone(engine::Ref<engine::Transform> bone);
  void SetupFromCurrentBone() { SetupFromBone(handBone); }
  /// Its two steps: finding the joints, and starting from the pose that they have.
  void SetBoneReferences();
  void InvokeInitializeFromSerializedReferences();

  /// The hand is tracked from now on, starting from the pose that it has; or no longer.
  void OnEnableOverride();
  void OnDisableOverride() { handIsTracked_ = false; }
  bool handIsTracked() const { return handIsTracked_; }

  engine::Animator* animator() const;  // or none
  void EnableAnimator(bool b);

  /// Puts the bones where the poses say, if the hand is tracked. Happens each frame while it is
  /// switched on.
  void ApplyPoses();

 protected:
  void WhenCreated() override;
  void EachFrame() override;
  void EachFrameLate() override { ApplyPoses(); }

 private:
  void WhenTrackingChanged(bool isTracked) { handIsTracked_ = isTracked; }
  void FollowJoints();
  void PutBonesBack();

  bool handIsTracked_ = false;
  bool handWasTracked_ = false;  // as the animator knows it
};
BOOST_DESCRIBE_STRUCT(RpmHandDriver, (),
                      (handBone, handTrackingEvents, SetupFromBone, SetupFromCurrentBone,
                       SetBoneReferences, InvokeInitializeFromSerializedReferences, EnableAnimator))

}  // namespace zevrin::avatar
