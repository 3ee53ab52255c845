#pragma once
#include "avatar/rig/BonePaths.h"
#include "avatar/rig/ModelHand.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Rig.h"

// A model of the avatar service arrives as bare bones and meshes. These fit it into a template.

namespace zevrin::avatar::rig {

/// Hands a model to the template's animator.
class RPMAvatarZevSetup : public engine::Component {
 public:
  engine::Ref<engine::Animator> animator;
  /// The children of the animator's object that a model takes the place of. Meanwhile they lie
  /// below `aside`, which is not below the animator. If that is active, their hands go on moving,
  /// and the model's move alike.
  std::vector<engine::Ref<engine::Transform>> builtInBody;
  engine::Ref<engine::Transform> aside;
  std::vector<engine::Ref<engine::SceneObject>> looks;  // what is seen of them; off meanwhile

  /// All that lies below the model moves below the animator, and stays where it is in the world.
  /// The model before is destroyed.
  void SetupSceneObject(engine::Ref<engine::SceneObject> targetObject);
  void Setup() { SetupSceneObject(&Owner()); }
  /// Destroys the model, and brings the built-in body back.
  void Clear();

 protected:
  void EachFrameLate() override;

 private:
  void DestroyModel();
  void MoveBuiltInBody(engine::Transform* parent);
  void FitHands();

  std::vector<engine::Ref<engine::Transform>> moved_;
  std::vector<ModelHand> hands_;  // of the model
};
BOOST_DESCRIBE_STRUCT(RPMAvatarZevSetup, (),
                      (animator, builtInBody, aside, looks, SetupSceneObject, Setup, Clear))

/// Binds the constraints of the Rig on its object to a model's bones. Where head and hands are to
/// go stays the template's business. The rig is off while this is.
class RPMAvatarIKRigSetter : public engine::Component {
 public:
  engine::Ref<engine::Transform> root;                            // of the model
  engine::Ref<engine::OverrideTransform> hipsOverrideConstraint;  // beside a HipsConstraint
  std::string hipsPath = "Armature/Hips";
  engine::Ref<engine::ChainIK> headIKChainConstraint;
  std::string spinePath = "Armature/Hips/Spine";
  std::string headPath = BelowChest("Neck/Head");
  engine::Ref<engine::ParentConstraint> headTargetViewParentConstraint;  // will follow the head
  engine::Ref<engine::TwoBoneIK> leftHandTwoBoneIKConstraint;
  std::string leftArmPath = BelowChest("LeftShoulder/LeftArm");
  std::string leftForeArmPath = leftArmPath + "/LeftForeArm";
  std::string leftHandPath = HandPath("Left");
  engine::Ref<engine::TwoBoneIK> rightHandTwoBoneIKConstraint;
  std::string rightArmPath = BelowChest("RightShoulder/RightArm");
  std::string rightForeArmPath = rightArmPath + "/RightForeArm";
  std::string rightHandPath = HandPath("Right");
  bool SetupOnEnable = false;

  /// Binds and switches on. A bone that isn't found leaves its place empty.
  void Setup();
  void DisableWeights();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { DisableWeights(); }

 private:
  void BindArm(engine::TwoBoneIK& constraint, const std::string& arm, const std::string& foreArm,
               const std::string& hand);
  void SetWeights(float weight);
  void EnableHipsAxis();
  void SetHipsAxis(bool isOn);
};
BOOST_DESCRIBE_STRUCT(RPMAvatarIKRigSetter, (),
                      (root, hipsOverrideConstraint, hipsPath, headIKChainConstraint, spinePath,
                       headPath, headTargetViewParentConstraint, leftHandTwoBoneIKConstraint,
                       leftArmPath, leftForeArmPath, leftHandPath, rightHandTwoBoneIKConstraint,
                       rightArmPath, rightForeArmPath, rightHandPath, SetupOnEnable, Setup,
                       DisableWeights))

/// Only marks an object of a rig.
class RPMBoneRendererHelper : public engine::Component {};

}  // namespace zevrin::avatar::rig
