#pragma once
#include "engine/json/MathForms.h"
#include "engine/scene/Transform.h"
#include "engine/view/Atmosphere.h"
#include "world/effects/RenderTimeBehaviour.h"

namespace zevrin::world::effects {

/// Its object is seen to drift about, and stays where it is for everything else.
class Wobble : public RenderTimeBehaviour {
 public:
  bool positionJitter = true;
  bool scaleJitter = false;  // by up to a quarter
  float scale = 5;           // metres that it strays
  float speed = 1;           // metres a second

 protected:
  void BeforeDrawing() override;
  void AfterDrawing() override;

 private:
  struct Drift {
    engine::Vector3 offset, goal, velocity;
    engine::Vector3 Step(float maxSpeed);
  };
  Drift position_, size_;
  engine::Vector3 restPosition_, restScale_;
};
BOOST_DESCRIBE_STRUCT(Wobble, (), (positionJitter, scaleJitter, scale, speed))

/// Looks where its parent looks, with its top towards another object.
class SimpleUpvector : public RenderTimeBehaviour {
 public:
  engine::Ref<engine::Transform> upVectorGoal;

 protected:
  void WhenEnabled() override;
  void BeforeDrawing() override;

 private:
  engine::Ref<engine::Transform> parent_;
};
BOOST_DESCRIBE_STRUCT(SimpleUpvector, (), (upVectorGoal))

/// Puts a pivot between its own object and a blend of two others. All shares go from 0 to 1.
class TransformContraint : public RenderTimeBehaviour {
 public:
  engine::Ref<engine::Transform> pivot;
  engine::Ref<engine::Transform> constraintA;
  engine::Ref<engine::Transform> constraintB;
  float blendContraints = 0;  // from A to B
  float blendTotal = 0;       // from its own object to that, times one of the following
  float blendPosition = 0;
  float blendRotation = 0;
  float blendScale = 0;

 protected:
  void BeforeDrawing() override;
};
BOOST_DESCRIBE_STRUCT(TransformContraint, (),
                      (pivot, constraintA, constraintB, blendContraints, blendTotal, blendPosition,
                       blendRotation, blendScale))

/// The atmosphere's mist is seen in another colour, which may be brighter than white.
class HDRFogOverride : public RenderTimeBehaviour {
 public:
  engine::Color FogColor = engine::Color::white;

 protected:
  void BeforeDrawing() override;
  void AfterDrawing() override;

 private:
  engine::Ref<engine::Atmosphere> air_;
  engine::Color previousFogColor_;
};
BOOST_DESCRIBE_STRUCT(HDRFogOverride, (), (FogColor))

}  // namespace zevrin::world::effects
