/*
 * Carries out simple changes to an object's parent, pose and children, and saves and restores
 * local positions. Switching on by name or number goes through Activate, which notes the child in
 * lastEnabledChild for the delayed switch-off. Loops that switch several children run over a copy
 * of the list, whose references are tested before use.
 */
#include "ui/transforms/TransformUtility.h"

#include "engine/core/Console.h"
#include "engine/physics/Rigidbody.h"

namespace zevrin::ui::transforms {

using namespace engine;

namespace {

/// Callbacks may change the children while they are switched.
std::vector<Ref<Transform>> ChildrenNow(const Transform& parent) {
  return {parent.Children().begin(), parent.Children().end()};
}

}  // namespace

void TransformUtility::Destroy(Ref<SceneObject> target) {
  if (target) engine::Destroy(target.Get());
}

void TransformUtility::DestroySelf(float delay) {
  engine::Destroy(&Owner(), delay);
}

void TransformUtility::Adopt(Ref<SceneObject> target) {
  target->GetTransform().SetParent(&GetTransform());
}

void TransformUtility::SetParentPreservingPos(Ref<Transform> target) {
  auto* body = Owner().Get<Rigidbody>();
  // With a body, its position is the one to keep. It is read before the parent changes and
  // afterwards given to both the transform and the body, so that the two agree.
  const Vector3 position = body ? body->Position() : GetTransform().Position();
  GetTransform().SetParent(target.Get());
  GetTransform().SetPosition(position);
  if (body) body->SetPosition(position);
}

void TransformUtility::SetParentToTargetParentPreservingPos(Ref<Transform> target) {
  // A target at the top of the scene has no parent, so this object goes to the top as well.
  SetParentPreservingPos(target->Parent());
}

void TransformUtility::CopyPosition(Ref<Transform> source) {
  GetTransform().SetPosition(source->Position());
}

void TransformUtility::CopyRotation(Ref<Transform> source) {
  GetTransform().SetRotation(source->Rotation());
}

void TransformUtility::ScaleAround(const Vector3& pivot, const Vector3& newScale) {
  Transform& transform = GetTransform();
  const float before = transform.LocalScale().x;
  // With the pivot at x = 1, the object at x = 3 and its scale going from 1 to 2, the ratio is 2
  // and the object lands at 1 + 2 * 2 = 5. From a scale of 0 no ratio can be formed, so the
  // position stays.
  const float ratio = before == 0 ? 1 : newScale.x / before;
  transform.SetLocalPosition(pivot + (transform.LocalPosition() - pivot) * ratio);
  transform.SetLocalScale(newScale);
}

void TransformUtility::ResetLocalTransform() {
  GetTransform().SetLocalPosition({});
  ResetLocalRotation();
  SetLocalScale(1);
}

Transform* TransformUtility::Child(int num) const {
  const auto& children = GetTransform().Children();
  return num >= 0 && num < std::ssize(children) ? children[num] : nullptr;
}

void TransformUtility::Activate(Transform* child) {
  if (!child) return;
  // Noted before the switch, so that callbacks run by it already find the new child here.
  lastEnabledChild = child;
  child->Owner().SetActive(true);
}

void TransformUtility::ActivateChildWithName(const std::string& sName) {
  Activate(GetTransform().Find(sName));
}

void TransformUtility::DeactivateChildWithName(const std::string& sName) {
  if (const Transform* child = GetTransform().Find(sName)) child->Owner().SetActive(false);
}

void TransformUtility::EnableChildN(int num) {
  Activate(Child(num));
}

void TransformUtility::EnableOnlyChildN(int num) {
  const Ref<Transform> chosen = Child(num);
  if (!chosen) return;
  for (const auto& child : ChildrenNow(GetTransform())) {
    if (child) child->Owner().SetActive(false);
    // Switched on in its turn, not at the end: with three children and num = 1, the first goes
    // off, the second off and on, then the third off.
    if (child == chosen) Activate(child.Get());
  }
}

void TransformUtility::EnableOnlyThisChild() {
  if (const Transform* parent = GetTransform().Parent()) {
    for (const auto& child : ChildrenNow(*parent)) {
      if (child && child != &GetTransform()) child->Owner().SetActive(false);
    }
  }
  // Reached without a parent, too; then there are no siblings to switch off.
  SetActiveSelf(true);
}

void TransformUtility::DisableChildren() {
  for (const auto& child : ChildrenNow(GetTransform())) {
    if (child) child->Owner().SetActive(false);
  }
}

void TransformUtility::DisableLastActiveChildAfterDelay(float delay) {
  // The child is chosen now, so one that is activated during the delay is not switched off in its
  // stead.
  if (lastEnabledChild) StartRoutine(DeactivateAfterDelay(&lastEnabledChild->Owner(), delay));
}

Routine TransformUtility::DeactivateAfterDelay(Ref<SceneObject> target, float delay) {
  // The target is held by value, since the routine outlives the call that started it. It may be
  // gone after the wait and is therefore tested again.
  co_await Delay(delay);
  if (target) target->SetActive(false);
}

void TransformSaveRestore::SavePose() {
  savedPositions.clear();
  for (Transform* transform : Owner().GetAllDownwards<Transform>()) {
    savedPositions.emplace_back(transform, transform->LocalPosition());
  }
  LogInfo("Saved " + std::to_string(savedPositions.size()) + " positions");
}

void TransformSaveRestore::RestorePose() {
  // The list is kept, so a pose can be restored repeatedly. Objects that are gone are skipped but
  // still counted in the log, and rotation and scale are left as they are.
  for (const auto& [transform, position] : savedPositions) {
    if (transform) transform->SetLocalPosition(position);
  }
  LogInfo("Restored " + std::to_string(savedPositions.size()) + " positions");
}

}  // namespace zevrin::ui::transforms
