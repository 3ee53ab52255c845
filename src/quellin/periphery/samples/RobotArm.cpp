/*
 * Steers a robot arm by three axes, lets its claw carry one tagged body at a time, and shows who
 * controls the crate. In each frame the arm turns its base, shifts the hand's target and pulls it
 * back into reach. The claw notes a candidate from trigger contacts, which the pickup action then
 * takes or releases. Claw and authority display both write the crate's isKinematic, so the display
 * looks at the crate's parent before it frees the body.
 */
#include "quellin/periphery/samples/RobotArm.h"

#include <algorithm>
#include <utility>

#include "engine/loop/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace quellin::periphery::samples {

using engine::Quaternion, engine::Vector3;

namespace {

// Where the hand can be, in metres.
constexpr float kLowest = 3.3f, kHighest = 7;
constexpr float kNearest = 4, kFarthest = 6.5f;

engine::Rigidbody& BodyOf(const engine::Component& component) {
  return *engine::Ref(component.Owner().Get<engine::Rigidbody>());
}

// The body is required because the trigger methods go on to use its transform.
bool IsGrabbable(const engine::Collider& collider) {
  return collider.Owner().tag == "Grabbable" && collider.Body();
}

}  // namespace

void RobotArm::WhenEnabled() {
  for (const auto& action : {rotateBaseAction, climbAction, protrudeAction}) action->Enable();
}

void RobotArm::EachFrame() {
  const auto seconds = static_cast<float>(engine::Clock::Delta());
  armBase->Turn({0, rotateBaseAction->Read<float>() * baseRotationSpeed * seconds, 0});
  // Protruding goes along the base's negative x axis. At 3 metres a second, a frame of 0.02
  // seconds moves the target 0.06 at full input.
  const Vector3 way{-protrudeAction->Read<float>(), climbAction->Read<float>(), 0};
  handIKtarget->Move(armBase->ToWorldDirection(way * moveSpeed * seconds));
  KeepInReach();
  // Height 3.3 gives 0 and 150 degrees, 7 gives 1 and 20 degrees; halfway, at 5.15, the hand
  // stands at 85.
  const float raised = (handIKtarget->LocalPosition().y - kLowest) / (kHighest - kLowest);
  handIKtarget->SetLocalRotation(Quaternion::Euler(0, 0, engine::Lerp(150, 20, raised)));
}

void RobotArm::KeepInReach() {
  Vector3 local = handIKtarget->LocalPosition();
  local.y = std::max(local.y, kLowest);
  handIKtarget->SetLocalPosition(local);

  const Vector3 reach = handIKtarget->Position() - armBase->Position();
  // Distance is corrected along the same direction: 8 becomes 6.5, and 2 becomes 4. Within the
  // range std::clamp returns the length unchanged, so the exact comparison below holds.
  const float allowed = std::clamp(Length(reach), kNearest, kFarthest);
  if (allowed == Length(reach)) return;
  handIKtarget->SetPosition(armBase->Position() + Normalized(reach) * allowed);
}

void RobotArmHand::WhenEnabled() {
  pickupAction->Enable();
  pickupAction->OnPerformed.Add(this, &RobotArmHand::OpenOrClose);
}

void RobotArmHand::WhenDisabled() {
  if (!pickupAction) return;
  pickupAction->Disable();
  pickupAction->OnPerformed.Remove(this, &RobotArmHand::OpenOrClose);
}

// Whatever passes by meanwhile, the claw must not forget what it holds.
void RobotArmHand::WhenTriggerEntered(engine::Collider& other) {
  if (!isCarryingObject && IsGrabbable(other)) grabbableObject = &other.Body()->GetTransform();
}

void RobotArmHand::WhenTriggerLeft(engine::Collider& other) {
  if (isCarryingObject || !IsGrabbable(other)) return;
  // If A entered and then B, B is the candidate, and A's leaving must not clear it.
  if (grabbableObject.Get() == &other.Body()->GetTransform()) grabbableObject = nullptr;
}

void RobotArmHand::OpenOrClose() {
  if (isCarryingObject) return LetGo();
  if (grabbableObject) return Take();
  TriggerEverywhere(*animatorComponent, sync.Get(), "Miss");
}

void RobotArmHand::Take() {
  animatorComponent->SetBool("ClawsOpen", false);
  // A kinematic body is not moved by forces, so it can follow the claw as its child.
  BodyOf(*grabbableObject).isKinematic = true;
  grabbableObject->SetParent(&GetTransform());
  grabbableObject->SetLocalPosition(localPositionOnAttach);
  grabbableObject->SetLocalRotation(Quaternion::Euler(localRotationOnAttach));
  isCarryingObject = true;
}

void RobotArmHand::LetGo() {
  isCarryingObject = false;
  animatorComponent->SetBool("ClawsOpen", true);
  // Flag, animator and reference are reset even if the held object is gone, so the claw can grab
  // again.
  const auto crate = std::exchange(grabbableObject, nullptr);
  if (!crate) return;
  crate->SetParent(nullptr);
  BodyOf(*crate).isKinematic = false;
}

void RobotArmAuthority::WhenEnabled() {
  crate->OnStateAuthority.Add(this, &RobotArmAuthority::OnCrateAuthority);
  crate->OnStateRemote.Add(this, &RobotArmAuthority::OnCrateRemote);
  crate->OnAuthorityRequestRejected.Add(this, &RobotArmAuthority::OnCrateRefused);
  // The events report later changes only; a state that is already known has to be shown at once.
  if (crate->EntityState()) Show(crate->HasStateAuthority());
}

void RobotArmAuthority::WhenDisabled() {
  if (!crate) return;
  crate->OnStateAuthority.Remove(this, &RobotArmAuthority::OnCrateAuthority);
  crate->OnStateRemote.Remove(this, &RobotArmAuthority::OnCrateRemote);
  crate->OnAuthorityRequestRejected.Remove(this, &RobotArmAuthority::OnCrateRefused);
}

void RobotArmAuthority::RequestAuthority() {
  if (!robotArm->HasStateAuthority()) robotArm->RequestAuthority(AuthorityType::Full);
  crate->RequestAuthority(AuthorityType::Full);
  // Stays blocked until one of the crate's three events sets it again.
  requestAuthorityButton->interactable = false;
}

void RobotArmAuthority::Show(bool hasAuthority) {
  requestAuthorityButton->interactable = !hasAuthority;
  authorityMessage->SetActive(hasAuthority);
  remoteMessage->SetActive(!hasAuthority);
  const bool hangsInClaw = crate->GetTransform().Parent() != nullptr;
  // Physics moves the crate only with authority and without a parent. Gaining authority over a
  // crate in the claw therefore does not make it drop.
  BodyOf(*crate).isKinematic = !hasAuthority || hangsInClaw;
}

}  // namespace quellin::periphery::samples
