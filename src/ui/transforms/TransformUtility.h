#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <utility>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace zevrin::ui::transforms {

/// What buttons and other scene events want done to an object: its own, unless another is named.
class TransformUtility : public engine::Component {
 public:
  /// The one that was last activated by its name or number.
  engine::Ref<engine::Transform> lastEnabledChild;

  bool ActiveSelf() const { return Owner().IsActive(); }
  void SetActiveSelf(bool active) { Owner().SetActive(active); }
  void Toggle() { SetActiveSelf(!ActiveSelf()); }
  void SetInactive(bool inactive) { SetActiveSelf(!inactive); }

  void DestroyTarget(engine::Ref<engine::SceneObject> target) { Destroy(target); }
  void Destroy(engine::Ref<engine::SceneObject> target);
  void DestroySelf(float delay = 0);

  /// Makes it a child, where it stands.
  void Adopt(engine::Ref<engine::SceneObject> target);
  /// To the top of the scene with the same local values, so it may move.
  void SetParentNull() { GetTransform().SetParent(nullptr, false); }
  // These leave it where it is, with its body.
  void SetParentNullPreservingWorldPos() { SetParentPreservingPos(nullptr); }
  void SetParentPreservingPos(engine::Ref<engine::Transform> target);
  void SetParentToTargetParentPreservingPos(engine::Ref<engine::Transform> target);

  void CopyPosition(engine::Ref<engine::Transform> source);
  void CopyRotation(engine::Ref<engine::Transform> source);
  void SetLocalScale(float scale) { GetTransform().SetLocalScale({scale, scale, scale}); }
  /// About a point of the parent's space. The distance from it grows as the scale's x does.
  void ScaleAround(const engine::Vector3& pivot, const engine::Vector3& newScale);
  void ResetLocalTransform();
  void ResetLocalRotation() { GetTransform().SetLocalRotation(engine::Quaternion::identity); }

  // A name may be a path. One that no child has changes nothing, nor does such a number.
  void ActivateChildWithName(const std::string& sName);
  void DeactivateChildWithName(const std::string& sName);
  void EnableChildN(int num);
  /// That child is enabled anew if it was active.
  void EnableOnlyChildN(int num);
  /// Of its parent's children.
  void EnableOnlyThisChild();
  void DisableChildren();
  void DisableLastActiveChildAfterDelay(float delay);
  engine::Routine DeactivateAfterDelay(engine::Ref<engine::SceneObject> target, float delay);

 private:
  engine::Transform* Child(int num) const;
  void Activate(engine::Transform* child);
};
BOOST_DESCRIBE_STRUCT(TransformUtility, (),
                      (lastEnabledChild, Toggle, SetInactive, DestroyTarget, Destroy, Adopt,
                       SetParentNull, SetParentNullPreservingWorldPos, SetParentPreservingPos,
                       SetParentToTargetParentPreservingPos, CopyPosition, CopyRotation,
                       SetLocalScale, ScaleAround, ResetLocalTransform, ResetLocalRotation,
                       ActivateChildWithName, DeactivateChildWithName, EnableChildN,
                       EnableOnlyChildN, EnableOnlyThisChild, DisableChildren,
                       DisableLastActiveChildAfterDelay))

/// Remembers the local positions of its object and of all active ones below it, and puts them back.
class TransformSaveRestore : public engine::Component {
 public:
  void SavePose();
  void RestorePose();

 private:
  std::vector<std::pair<engine::Ref<engine::Transform>, engine::Vector3>> savedPositions;
};
BOOST_DESCRIBE_STRUCT(TransformSaveRestore, (), (SavePose, RestorePose))

}  // namespace zevrin::ui::transforms
