#pragma once
#include "engine/json/MathForms.h"
#include "engine/physics/Rigidbody.h"
#include "engine/view/ParticleSystem.h"
#include "player/interaction/Steerable.h"
#include "world/simulation/Water.h"

namespace zevrin::world::simulation {

/// Lets the body of its object float on the water of that object's WaterManager.
class Floater : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Transform>> floaters;  // the points that the water pushes up
  float floatingPower = 15;                              // newtons on each, a metre deep and more
  // For each point, where it has one:
  std::vector<engine::Ref<engine::ParticleSystem>> inOut;   // a splash: a second's worth at once
  std::vector<engine::Ref<engine::ParticleSystem>> moving;  // a wake: plays while it cuts the water

  bool underwater = false;  // some point is

 protected:
  void WhenStarted() override;
  void EachPhysicsStep() override;

 private:
  void Float(std::size_t point);

  engine::Ref<WaterManager> water_;
  engine::Ref<engine::Rigidbody> body_;
  std::vector<bool> isUnder_;  // for each point
};
BOOST_DESCRIBE_STRUCT(Floater, (), (floaters, floatingPower, inOut, moving, underwater))

/// Steers the body of its object by the axes "Horizontal" and "Vertical", while that is in the
/// water, and rights it when it capsizes. A boat with seats obeys only who sits on one of them.
class BoatController : public player::interaction::Steerable {
 public:
  float speed = 0;
  /// The share of that, over the first second of throttle.
  engine::AnimationCurve accelerationCurve = engine::AnimationCurve::EaseInOut();
  float turnSpeed = 0;
  float tiltForce = 0;                        // lifts the bow
  engine::Ref<engine::Transform> turnHelper;  // it is pushed along this one's forward axis
  engine::Ref<Floater> floater;               // none: that of its object
  engine::Ref<engine::Rigidbody> rb;          // the same
  float dragUnder = 0;
  float dragOver = 0;

  // How long the throttle has been held, up to a second; they run down again without it.
  float elapsedTime = 0;
  float elapsedTimeBack = 0;

  bool IsSteered() const override { return hasPlayer_; }

 protected:
  void WhenStarted() override;
  void EachFrame() override;
  void EachPhysicsStep() override;

 private:
  bool Obeys();
  void Right(float seconds);
  void Drive(float seconds);

  bool hasPlayer_ = false;  // on a seat
  float horizontal_ = 0;
  float vertical_ = 0;
};
BOOST_DESCRIBE_STRUCT(BoatController, (),
                      (speed, accelerationCurve, turnSpeed, tiltForce, turnHelper, floater, rb,
                       dragUnder, dragOver, elapsedTime, elapsedTimeBack))

}  // namespace zevrin::world::simulation
