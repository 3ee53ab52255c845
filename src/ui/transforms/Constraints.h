#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/scene/Transform.h"

namespace zevrin::ui::transforms {

/// Keeps its object's size in the world while those above it grow and shrink. It looks only after
/// the object's place has changed.
class KeepScale : public engine::Component {
 public:
  engine::Vector3 lossyScale = engine::Vector3::one;

 protected:
  void EachFrameLate() override;

 private:
  std::optional<engine::Matrix4x4> checked_;
};
BOOST_DESCRIBE_STRUCT(KeepScale, (), (lossyScale))

/// Lets its object hang from a head, at a fixed distance, towards where the hips should be.
class HipsConstraint : public engine::Component {
 public:
  engine::Ref<engine::Transform> headTransform;
  engine::Ref<engine::Transform> hipsDesiredTransform;
  float height = 0;  // metres from the head; 0: as at the start
  float weight = 1;  // how much of the head's way to the side the hips follow, 0 to 1

  void MeasureHeight();
  /// Back to where it was made. Enabling and disabling do so, too.
  void ResetPosition() { GetTransform().SetLocalPosition(initialPosition); }

 protected:
  void WhenCreated() override { initialPosition = GetTransform().LocalPosition(); }
  void WhenEnabled() override { ResetPosition(); }
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDisabled() override { ResetPosition(); }

 private:
  engine::Vector3 initialPosition;
};
BOOST_DESCRIBE_STRUCT(HipsConstraint, (),
                      (headTransform, hipsDesiredTransform, height, weight, MeasureHeight,
                       ResetPosition))

}  // namespace zevrin::ui::transforms
