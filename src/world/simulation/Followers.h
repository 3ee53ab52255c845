#pragma once
#include "engine/animation/Spline.h"
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"

namespace zevrin::world::simulation {

/// Keeps a fighter facing the world's forward, however its cockpit turns.
class CockpitHUD : public engine::Component {
 public:
  engine::Ref<engine::Transform> fighterShip;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(CockpitHUD, (), (fighterShip))

/// Keeps one cart so many metres ahead of another.
class DollyOffset : public engine::Component {
 public:
  engine::Ref<engine::DollyCart> cart;
  engine::Ref<engine::DollyCart> targetCart;
  float offset = 0;

 protected:
  void EachFrameLate() override;
};
BOOST_DESCRIBE_STRUCT(DollyOffset, (), (cart, targetCart, offset))

/// Turns its object after another, a little late.
class TurnHelper : public engine::Component {
 public:
  engine::Ref<engine::Transform> objectToTurn;
  float aimSpeed = 12;

 protected:
  void EachFrameLate() override;
};
BOOST_DESCRIBE_STRUCT(TurnHelper, (), (objectToTurn, aimSpeed))

/// Keeps its object, the water, below a boat.
class MoveWater : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(MoveWater, (), (target))

/// Lets a camera chase a boat. It begins loosely and then tightens. The program's main camera obeys
/// virtual cameras alone: to have that chase the boat, this stands beside one.
class FollowCamera : public engine::Component {
 public:
  engine::Ref<engine::Transform> mainCamera;   // none: its own object
  engine::Ref<engine::Transform> TarargetPos;  // it stays behind this, as seen from the player
  engine::Ref<engine::Transform> player;       // and looks where he does
  float Damping = 0;                           // seconds that it lags
  float aimSpeed = 0;
  float zoom = 0;  // metres behind

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  engine::Transform& Eye() const { return mainCamera ? *mainCamera : GetTransform(); }

  engine::Vector3 position_;
  engine::Vector3 velocity_;
  float damping_ = 0;
};
BOOST_DESCRIBE_STRUCT(FollowCamera, (), (mainCamera, TarargetPos, player, Damping, aimSpeed, zoom))

}  // namespace zevrin::world::simulation
