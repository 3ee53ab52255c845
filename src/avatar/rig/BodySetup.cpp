/*
 * Swaps the built-in body for a model and ties the IK rig to the bones. RPMAvatarZevSetup moves
 * the model's parts below the animator and the built-in body to aside; moved_ remembers the parts,
 * so that Clear can undo the swap. The animator is bound again after each swap.
 * RPMAvatarIKRigSetter looks the bones up by path below root, gives them to the constraints and
 * sets their weights, while the hips axis is switched on a little later.
 */
#include "avatar/rig/BodySetup.h"

#include "engine/core/Console.h"
#include "ui/transforms/Constraints.h"

namespace zevrin::avatar::rig {

using namespace engine;

void RPMAvatarZevSetup::SetupSceneObject(Ref<SceneObject> targetObject) {
  Transform& body = animator->GetTransform();
  // Collected before anything moves, because SetParent changes the list of children that the loop
  // walks through.
  std::vector<Ref<Transform>> parts;
  for (Transform* child : targetObject->GetTransform().Children()) {
    // Left out are children already directly below the animator, the one that is or contains the
    // animator, which can't go below itself, and aside, which holds the built-in body.
    if (child->Parent() != &body && !body.IsBelowOrSame(*child) && aside != child)
      parts.push_back(child);
  }
  // Without parts the present body stays, and the animator is only activated and bound again.
  if (!parts.empty()) {
    // Must run before moved_ gets the new parts, since it destroys whatever is listed there.
    DestroyModel();
    MoveBuiltInBody(aside.Get());
    for (const auto& part : parts) part->SetParent(&body);
    moved_ = std::move(parts);
    if (aside) FitHands();
  }
  animator->Owner().SetActive(true);
  animator->Rebind();
}

void RPMAvatarZevSetup::Clear() {
  // No moved parts means that no model is on, so the built-in body is in its place already.
  if (moved_.empty()) return;
  DestroyModel();
  MoveBuiltInBody(&animator->GetTransform());
  animator->Rebind();
}

// Pairs each driver below aside with the model's bone of the same name, if that has fingers: for
// "LeftHand", a "LeftHandMiddle1" must be found from it. Other hands are left alone.
void RPMAvatarZevSetup::FitHands() {
  for (const auto* leader : aside->Owner().GetAllDownwards<RpmHandDriver>()) {
    if (!leader->handBone) continue;
    const std::string& name = leader->handBone->Owner().name;
    auto* hand = FindPathOrChild(animator->GetTransform(), name);
    const bool hasFingers = hand && FindPathOrChild(*hand, name + "Middle1");
    if (hasFingers) hands_.emplace_back(*leader, *hand);
  }
}

void RPMAvatarZevSetup::EachFrameLate() {
  for (const ModelHand& hand : hands_) {
    hand.Follow(animator->Owner().Get<HumanoidTargetHandPlacement>());
  }
}

// At once: the animator would bind to the old bones again.
void RPMAvatarZevSetup::DestroyModel() {
  // The pairs were made with bones of the model, so they go before it does.
  hands_.clear();
  // A part may have been destroyed elsewhere in the meantime, hence the check in the loop.
  for (const auto& part : std::exchange(moved_, {})) {
    if (part) DestroyNow(&part->Owner());
  }
}

void RPMAvatarZevSetup::MoveBuiltInBody(Transform* parent) {
  for (const auto& part : builtInBody) part->SetParent(parent, false);
  // Moving the body to aside hides the looks, and moving it back to the animator shows them.
  for (const auto& part : looks) part->SetActive(aside != parent);
}

void RPMAvatarIKRigSetter::WhenEnabled() {
  if (!SetupOnEnable) return;
  LogInfo("[RPMAvatarIKRig] SetupOnEnable " + Owner().name, this);
  // Starts from zero weights and with the hips axis off, so the axis comes back only through the
  // call that Setup schedules.
  DisableWeights();
  Setup();
}

void RPMAvatarIKRigSetter::Setup() {
  LogInfo("[RPMAvatarIKRig] Setup " + root->Owner().name, this);
  hipsOverrideConstraint->constrainedObject = FindPathOrChild(*root, hipsPath);
  Transform* head = FindPathOrChild(*root, headPath);
  headIKChainConstraint->root = FindPathOrChild(*root, spinePath);
  headIKChainConstraint->tip = head;
  headTargetViewParentConstraint->sources = {{head, 1}};
  BindArm(*leftHandTwoBoneIKConstraint, leftArmPath, leftForeArmPath, leftHandPath);
  BindArm(*rightHandTwoBoneIKConstraint, rightArmPath, rightForeArmPath, rightHandPath);
  SetWeights(1);
  CallLater(&RPMAvatarIKRigSetter::EnableHipsAxis, 0.01);
}

void RPMAvatarIKRigSetter::BindArm(TwoBoneIK& constraint, const std::string& arm,
                                   const std::string& foreArm, const std::string& hand) {
  // The constraint's object is first put where its target is, so the two start out in the same
  // pose.
  if (const auto& target = constraint.target) {
    constraint.GetTransform().SetPositionAndRotation(target->Position(), target->Rotation());
  }
  constraint.root = FindPathOrChild(*root, arm);
  constraint.mid = FindPathOrChild(*root, foreArm);
  constraint.tip = FindPathOrChild(*root, hand);
}

void RPMAvatarIKRigSetter::DisableWeights() {
  LogInfo("[RPMAvatarIKRig] DisableWeights", this);
  SetWeights(0);
  // A call still waiting from an earlier Setup would switch the axis on again after the next line
  // has switched it off.
  CancelCalls(&RPMAvatarIKRigSetter::EnableHipsAxis);
  SetHipsAxis(false);
}

// While the avatar is being destroyed, some of them have gone already.
void RPMAvatarIKRigSetter::SetWeights(float weight) {
  if (auto* whole = Owner().Get<Rig>()) whole->weight = weight;
  for (RigConstraint* constraint : std::initializer_list<RigConstraint*>{
           hipsOverrideConstraint.Get(), headIKChainConstraint.Get(),
           leftHandTwoBoneIKConstraint.Get(), rightHandTwoBoneIKConstraint.Get()}) {
    if (constraint) constraint->weight = weight;
  }
}

void RPMAvatarIKRigSetter::EnableHipsAxis() {
  LogInfo("[RPMAvatarIKRig] EnableHipsAxis", this);
  SetHipsAxis(true);
}

void RPMAvatarIKRigSetter::SetHipsAxis(bool isOn) {
  if (!hipsOverrideConstraint) return;
  auto* axis = hipsOverrideConstraint->Owner().Get<ui::transforms::HipsConstraint>();
  if (axis) axis->SetEnabled(isOn);
}

}  // namespace zevrin::avatar::rig
