/*
 * Corrects transforms in each frame, working from world space. KeepScale divides the wanted size
 * by what the parents do to each axis, and remembers the resulting matrix to skip idle frames.
 * HipsConstraint keeps the hips at a set distance from the head.
 */
#include "ui/transforms/Constraints.h"

namespace zevrin::ui::transforms {

using namespace engine;

void KeepScale::EachFrameLate() {
  Transform& transform = GetTransform();
  if (checked_ == transform.LocalToWorld()) return;
  Vector3 scale = lossyScale;
  if (const Transform* parent = transform.Parent()) {
    // What the parent makes of a metre along each of the object's own axes.
    const auto stretch = [&](const Vector3& axis) {
      const float length = Length(parent->ToWorldVector(transform.LocalRotation() * axis));
      // An axis flattened to nothing would mean dividing by zero, so it counts as unscaled.
      return length > 0 ? length : 1;
    };
    scale = {scale.x / stretch(Vector3::right), scale.y / stretch(Vector3::up),
             scale.z / stretch(Vector3::forward)};
  }
  if (!Same(scale, transform.LocalScale())) transform.SetLocalScale(scale);
  // Read after the scale is set, or the change made here would count as movement in the next
  // frame.
  checked_ = transform.LocalToWorld();
}

void HipsConstraint::MeasureHeight() {
  height = Distance(GetTransform().Position(), headTransform->Position());
}

void HipsConstraint::WhenStarted() {
  if (height <= 0) MeasureHeight();
}

void HipsConstraint::EachFrame() {
  const Vector3 desired = hipsDesiredTransform->Position(), head = headTransform->Position();
  const Vector3 sideways = Project(head - desired, hipsDesiredTransform->Right());
  const Vector3 goal = desired + sideways * Clamp01(weight);
  // The goal gives only the direction; the distance is always the height.
  GetTransform().SetPosition(head + Normalized(goal - head) * height);
}

}  // namespace zevrin::ui::transforms
