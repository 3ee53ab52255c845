#pragma once
#include "engine/math/Matrix4x4.h"
#include "quellin/bindings/Descriptor.h"

namespace quellin::bindings {

/// The place of a networked object itself, in three bindings. Where values below another parent or
/// floating origin mean something else, their samples are moved along, so that the object doesn't
/// seem to jump. With `newestToo` false the newest sample is already in the new frame.
class PositionBinding : public ValueBinding<engine::Vector3> {
 public:
  explicit PositionBinding(const BindingParts& parts);

  /// The floating origin has moved by this.
  void ShiftSamples(const engine::Vector3& delta);
  void TransformSamples(const engine::Matrix4x4& transform, bool newestToo);
  void OnConnectedEntityChanged() override { MarkAsReadyToSend(); }

 protected:
  engine::Vector3 FromSender(const engine::Vector3& value,
                             const engine::Vector3& floatingOriginDelta) const override;
};

class RotationBinding : public ValueBinding<engine::Quaternion> {
 public:
  explicit RotationBinding(const BindingParts& parts);

  void RotateSamples(const engine::Quaternion& delta, bool newestToo);
  void OnConnectedEntityChanged() override { MarkAsReadyToSend(); }
};

class ScaleBinding : public ValueBinding<engine::Vector3> {
 public:
  explicit ScaleBinding(const BindingParts& parts);

  void ScaleSamples(const engine::Vector3& factor, bool newestToo);
  void OnConnectedEntityChanged() override { MarkAsReadyToSend(); }
};

// For the tables of templates: the place of the object itself, and that of a child.
Descriptor Position();
Descriptor Rotation();
Descriptor Scale();
Descriptor DeepPosition();
Descriptor DeepRotation();
Descriptor DeepScale();

}  // namespace quellin::bindings
