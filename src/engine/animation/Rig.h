#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

// Constraints pull at bones that animators have posed, before the late steps of other components,
// in the order in which they were switched on. What no animator moves keeps what they did.

namespace engine {

/// Gives all constraints at and below its object a common weight.
class Rig : public Component {
 public:
  float weight = 1;
};
BOOST_DESCRIBE_STRUCT(Rig, (), (weight))

class RigConstraint : public Component {
 public:
  float weight = 1;

 protected:
  void EachFrameLate() override;
  /// With the rig's weight in it; above 0.
  virtual void Apply(float weight) = 0;
};
BOOST_DESCRIBE_STRUCT(RigConstraint, (), (weight))

/// Puts an object to a place in the world.
class OverrideTransform : public RigConstraint {
 public:
  Ref<Transform> constrainedObject;
  Vector3 position;
  Vector3 rotation;  // degrees

 protected:
  void Apply(float weight) override;
};
BOOST_DESCRIBE_STRUCT(OverrideTransform, (RigConstraint), (constrainedObject, position, rotation))

/// Bends an arm or leg so that its tip comes to the target, with its joint towards the hint.
class TwoBoneIK : public RigConstraint {
 public:
  Ref<Transform> root;
  Ref<Transform> mid;
  Ref<Transform> tip;
  Ref<Transform> target;
  Ref<Transform> hint;

 protected:
  void Apply(float weight) override;
};
BOOST_DESCRIBE_STRUCT(TwoBoneIK, (RigConstraint), (root, mid, tip, target, hint))

/// Bends a chain of any length so that its tip comes to the target.
class ChainIK : public RigConstraint {
 public:
  Ref<Transform> root;
  Ref<Transform> tip;
  Ref<Transform> target;

 protected:
  void Apply(float weight) override;
};
BOOST_DESCRIBE_STRUCT(ChainIK, (RigConstraint), (root, tip, target))

/// Keeps its own object where others are, as if it were their child: at the mean of them.
class ParentConstraint : public RigConstraint {
 public:
  struct Source {
    Ref<Transform> transform;
    float weight = 1;
  };
  std::vector<Source> sources;

 protected:
  void Apply(float weight) override;
};
BOOST_DESCRIBE_STRUCT(ParentConstraint::Source, (), (transform, weight))
BOOST_DESCRIBE_STRUCT(ParentConstraint, (RigConstraint), (sources))

}  // namespace engine
