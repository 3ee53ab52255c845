/*
 * Looks up both hand bones below the model's root, raises an event for each, and then fits the
 * bone's object with an Animator and copies of the template's components. The other two classes
 * are given what they need: one passes each bone on to its RpmHandDriver, the other stores a
 * driver and switches itself on.
 */
#include "avatar/rig/HandsSetup.h"

#include "engine/animation/AnimatorController.h"
#include "engine/core/Console.h"
#include "engine/scene/Rights.h"
#include "ui/transforms/ComponentUtil.h"

namespace zevrin::avatar::rig {

using namespace engine;
using ui::transforms::ComponentUtil;

namespace {

const std::string kSetter = "[RPMAvatarHandsAnimatorSetter] ";

std::string TextOf(const Object* object) {
  return object ? object->Describe() : "null";
}

}  // namespace

// What differs between the two hands, so that SetupHand serves both. All but the name refer to the
// setter's own fields, so a Side must not outlive the setter.
struct RPMAvatarHandsAnimatorSetter::Side {
  std::string name;
  const std::string& path;
  Event<Ref<Transform>>& onFound;
  const Ref<AnimatorController>& controller;
  const Ref<AnimatorController>& controllerXR;
  const Ref<HandAnim>& handAnim;
  const std::vector<Ref<Component>>& additionalComponents;
};

void RPMAvatarHandsAnimatorSetter::WhenEnabled() {
  // WhenDisabled clears setupXR, so it must be set anew before the component is enabled again, or
  // this takes the plain controllers.
  if (SetupOnEnable) Setup();
}

void RPMAvatarHandsAnimatorSetter::Setup() {
  SetupHand({"left", leftHandPath, onLeftHandTransformFound, leftHandController,
             leftHandControllerXR, leftHandComponent, leftHandAdditionalComponents});
  SetupHand({"right", rightHandPath, onRightHandTransformFound, rightHandController,
             rightHandControllerXR, rightHandComponent, rightHandAdditionalComponents});
}

void RPMAvatarHandsAnimatorSetter::SetupHand(const Side& side) {
  const Ref<Transform> bone = FindPathOrChild(*root, side.path);
  if (!bone) {
    return LogError(kSetter + side.name + "HandTransform not found in " + root->Owner().name +
                        ".Find(" + side.path + ")",
                    this);
  }
  // Raised before the checks below, so listeners get the bone even if setupAnimator is off or the
  // hand may not be changed.
  side.onFound.Raise(bone);
  if (!setupAnimator) return;

  SceneObject& hand = bone->Owner();
  if (!MayChangeByName(hand)) return LogError("A space can't change " + hand.name, this);
  // Comes before the copies, so they land on a hand that has its Animator. A missing controller
  // ends only this step; the copies are still made.
  Animate(hand, side);
  if (side.handAnim) ComponentUtil::CopyComponent(*side.handAnim, hand, true);
  for (const auto& component : side.additionalComponents) {
    LogInfo(kSetter + "CopyComponent " + component->Describe() + " to " + hand.name, this);
    ComponentUtil::CopyComponent(*component, hand, false);
  }
}

void RPMAvatarHandsAnimatorSetter::Animate(SceneObject& hand, const Side& side) {
  // An Animator that is already there is kept, and gets the controller too.
  auto* animator = hand.Get<Animator>();
  if (animator) {
    LogWarning(kSetter + "Animator already exists on " + hand.name, this);
  } else {
    const std::string with = side.name == "right" ? " with " + TextOf(side.controller.Get()) : "";
    LogInfo(kSetter + "Setup " + hand.name + with, this);
    animator = &hand.Add<Animator>();
  }
  if (!side.controller) return LogError(kSetter + side.name + "HandController is null", this);
  animator->SetController(setupXR ? side.controllerXR : side.controller);
}

void RPMAvatarHandsAnimatorSetter::EnableAnimator(bool b) {
  for (const Transform* bone : {root->Find(leftHandPath), root->Find(rightHandPath)}) {
    // A hand that isn't found is passed over silently; one without an Animator is logged. Either
    // way the other hand still gets its turn.
    if (!bone) continue;
    if (auto* animator = bone->Owner().Get<Animator>()) {
      animator->SetEnabled(b);
    } else {
      LogError(kSetter + "Animator not found on " + bone->Owner().name, this);
    }
  }
}

void RPMHandDriverSetup::Setup(Ref<Transform> leftHandBone, Ref<Transform> rightHandBone) {
  SetupLeft(leftHandBone);
  SetupRight(rightHandBone);
}

void RPMHandDriverSetup::SetupLeft(Ref<Transform> bone) {
  LogInfo("[RPMHandDriverSetup] Setting up RPM Hand Drivers for LeftBone " + TextOf(bone.Get()));
  rpmHandDriverLeft->SetupFromBone(bone);
}

void RPMHandDriverSetup::SetupRight(Ref<Transform> bone) {
  LogInfo("[RPMHandDriverSetup] Setting up RPM Hand Drivers for RightBone " + TextOf(bone.Get()));
  rpmHandDriverRight->SetupFromBone(bone);
}

void PhotonRPMHandDriverSync::SetHandDriver(Ref<RpmHandDriver> driver) {
  LogInfo("[PhotonRPMHandDriverSync] SetHandDriver " + TextOf(driver.Get()), this);
  // Stored first, so the driver is in place by the time the component is switched on.
  handDriver = driver;
  SetEnabled(true);
}

}  // namespace zevrin::avatar::rig
