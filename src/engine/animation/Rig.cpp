#include "engine/animation/Rig.h"

#include "engine/animation/InverseKinematics.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

constexpr int kRounds = 10;           // of bending a chain
constexpr float kNearEnough = 1e-3f;  // metres

void MoveTo(Transform& transform, const Vector3& position, const Quaternion& rotation,
            float weight) {
  transform.SetPositionAndRotation(Lerp(transform.Position(), position, weight),
                                   Lerp(transform.Rotation(), rotation, weight));
}

}  // namespace

void RigConstraint::EachFrameLate() {
  const Rig* rig = Owner().GetUpwards<Rig>();
  const float all = Clamp01(weight) * (rig ? Clamp01(rig->weight) : 1);
  if (all > 0) Apply(all);
}

void OverrideTransform::Apply(float weight) {
  if (constrainedObject) {
    MoveTo(*constrainedObject, position, Quaternion::Euler(rotation), weight);
  }
}

void TwoBoneIK::Apply(float weight) {
  if (!target) return;
  Reach({root.Get(), mid.Get(), tip.Get()},
        {.position = target->Position(),
         .positionWeight = weight,
         .rotation = target->Rotation(),
         .rotationWeight = weight,
         .hint = hint ? hint->Position() : Vector3::zero,
         .hintWeight = hint ? weight : 0},
        GetTransform().Forward());
}

void ChainIK::Apply(float weight) {
  if (!root || !tip || !target || !tip->IsBelowOrSame(*root)) return;
  const Vector3 wanted = Lerp(tip->Position(), target->Position(), weight);
  const Quaternion rotation = Lerp(tip->Rotation(), target->Rotation(), weight);
  for (int i = 0; i < kRounds && Distance(tip->Position(), wanted) > kNearEnough; ++i) {
    for (Transform* joint = tip.Get(); joint != root.Get();) {
      joint = joint->Parent();
      const Vector3 at = joint->Position();
      joint->SetRotation(Quaternion::FromTo(tip->Position() - at, wanted - at) * joint->Rotation());
    }
  }
  tip->SetRotation(rotation);
}

void ParentConstraint::Apply(float weight) {
  Vector3 position;
  Quaternion rotation;
  float sum = 0;
  for (const auto& [source, share] : sources) {
    if (!source || share <= 0) continue;
    sum += share;
    position = Lerp(position, source->Position(), share / sum);
    rotation = Lerp(rotation, source->Rotation(), share / sum);
  }
  if (sum > 0) MoveTo(GetTransform(), position, rotation, weight);
}

}  // namespace engine
