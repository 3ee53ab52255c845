#pragma once
#include <string>

#include "engine/media/Material.h"
#include "engine/scene/Transform.h"

// Components that move their object or its picture along a line, or know how it moves.

namespace zevrin::ui::motion {

/// Follows another object along one axis of the world.
class PositionConstraintOnAxis : public engine::Component {
 public:
  engine::Ref<engine::Transform> sourceTransform;
  engine::Vector3 axis = engine::Vector3::up;  // of any length

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(PositionConstraintOnAxis, (), (sourceTransform, axis))

/// Lets the picture on a surface run along.
class ScrollTexture : public engine::Component {
 public:
  engine::Ref<engine::Material> selectedMaterial;  // none: that of its renderer, for it alone
  std::string textureName = "_MainTex";
  engine::Vector2 speed{1, 0};  // pictures a second

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector2 originalOffset_;
};
BOOST_DESCRIBE_STRUCT(ScrollTexture, (), (selectedMaterial, textureName, speed))

/// Gives the body of its object another centre of mass.
class RigidbodyCenterOfMass : public engine::Component {
 public:
  engine::Vector3 centerOfMass;  // along the object's own axes

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(RigidbodyCenterOfMass, (), (centerOfMass))

/// How fast the body of its object is, for others to read.
class RigidbodyVelocity : public engine::Component {
 public:
  float velocityMagnitude = 0;

 protected:
  void EachPhysicsStep() override;
};
BOOST_DESCRIBE_STRUCT(RigidbodyVelocity, (), (velocityMagnitude))

}  // namespace zevrin::ui::motion
