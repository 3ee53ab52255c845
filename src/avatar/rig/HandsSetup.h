#pragma once
#include <vector>

#include "avatar/HandAnim.h"
#include "avatar/RpmHandDriver.h"
#include "avatar/rig/BonePaths.h"

namespace zevrin::avatar::rig {

/// Finds the hands of a model of the avatar service, tells of them, and gives each an animator and
/// copies of the template's components for it.
class RPMAvatarHandsAnimatorSetter : public engine::Component {
 public:
  engine::Ref<engine::Transform> root;  // of the model
  bool setupXR = false;                 // take the headset's controllers; ends when it is disabled

  std::string leftHandPath = HandPath("Left");
  engine::Event<engine::Ref<engine::Transform>> onLeftHandTransformFound;
  engine::Ref<engine::AnimatorController> leftHandController, leftHandControllerXR;
  engine::Ref<HandAnim> leftHandComponent;
  std::vector<engine::Ref<engine::Component>> leftHandAdditionalComponents;

  std::string rightHandPath = HandPath("Right");
  engine::Event<engine::Ref<engine::Transform>> onRightHandTransformFound;
  engine::Ref<engine::AnimatorController> rightHandController, rightHandControllerXR;
  engine::Ref<HandAnim> rightHandComponent;
  std::vector<engine::Ref<engine::Component>> rightHandAdditionalComponents;

  bool SetupOnEnable = false;
  bool setupAnimator = true;  // otherwise the hands are only found

  void Setup();
  /// Of hands that lie exactly at their paths.
  void EnableAnimator(bool b);
  void SetupAnimator(bool b) { setupAnimator = b; }
  void SetXR(bool b) { setupXR = b; }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { setupXR = false; }

 private:
  struct Side;
  void SetupHand(const Side& side);
  void Animate(engine::SceneObject& hand, const Side& side);
};
BOOST_DESCRIBE_STRUCT(RPMAvatarHandsAnimatorSetter, (),
                      (root, setupXR, leftHandPath, onLeftHandTransformFound, leftHandController,
                       leftHandControllerXR, leftHandComponent, leftHandAdditionalComponents,
                       rightHandPath, onRightHandTransformFound, rightHandController,
                       rightHandControllerXR, rightHandComponent, rightHandAdditionalComponents,
                       SetupOnEnable, setupAnimator, Setup, EnableAnimator, SetupAnimator, SetXR))

/// Points the drivers of tracked hands at a model's hand bones.
class RPMHandDriverSetup : public engine::Component {
 public:
  engine::Ref<RpmHandDriver> rpmHandDriverLeft, rpmHandDriverRight;

  void Setup(engine::Ref<engine::Transform> leftHandBone,
             engine::Ref<engine::Transform> rightHandBone);
  void SetupLeft(engine::Ref<engine::Transform> leftHandBone);
  void SetupRight(engine::Ref<engine::Transform> rightHandBone);
};
BOOST_DESCRIBE_STRUCT(RPMHandDriverSetup, (),
                      (rpmHandDriverLeft, rpmHandDriverRight, Setup, SetupLeft, SetupRight))

/// For templates that still wire it: it only notes what they set. Hands replicate by
/// rooms::RPMHandDriverNetSync.
class PhotonRPMHandDriverSync : public engine::Component {
 public:
  engine::Ref<RpmHandDriver> handDriver;
  bool animatorEnabled = false;
  int posesCount = 0;
  bool handTrackingEnabled = false;

  void SetHandDriver(engine::Ref<RpmHandDriver> driver);
};
BOOST_DESCRIBE_STRUCT(PhotonRPMHandDriverSync, (),
                      (handDriver, animatorEnabled, posesCount, handTrackingEnabled, SetHandDriver))

}  // namespace zevrin::avatar::rig
