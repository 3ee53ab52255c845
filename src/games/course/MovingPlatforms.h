#pragma once
#include "engine/physics/Contacts.h"
#include "engine/physics/Rigidbody.h"
#include "player/IMovingPlatform.h"

// Platforms that carry the pawns who stand on the collider of their object.

namespace zevrin::games::course {

/// Goes to its end point, back to its start point and so on, and turns about its parent's up axis.
/// The points may be its children: they are left behind.
class Shuttle : public engine::Component, public player::IMovingPlatform {
 public:
  float speed = 2;         // m/s
  float angularSpeed = 1;  // degrees a second
  engine::Ref<engine::Transform> startPoint;
  engine::Ref<engine::Transform> endPoint;
  bool isMovingForward = true;  // to the end point

  engine::Vector3 CurrentDestination() const;
  engine::Vector3 UpDirection() const;
  player::PlatformStep GetDeltaPositionAndRotation() const override { return step_; }

 protected:
  void WhenStarted() override;
  void WhenDisabled() override { step_ = {}; }
  /// Answers whether it has arrived, and so is on its way back.
  bool Travel();

 private:
  player::PlatformStep step_;
};
BOOST_DESCRIBE_STRUCT(Shuttle, (), (speed, angularSpeed, startPoint, endPoint, isMovingForward))

/// Moves in the physics steps.
class MovingPlatform : public Shuttle {
 public:
  bool isSticky = false;
  engine::Event<> onStartReached;  // also when the scene starts
  engine::Event<> onEndReached;

  void SetSpeed(float value) { speed = value; }
  void SetAngularSpeed(float value) { angularSpeed = value; }
  bool isUsingFixedUpdate() const override { return true; }
  bool IsSticky() const override { return isSticky; }

 protected:
  void WhenStarted() override;
  void EachPhysicsStep() override;
};
BOOST_DESCRIBE_STRUCT(MovingPlatform, (Shuttle),
                      (isSticky, onStartReached, onEndReached, SetSpeed, SetAngularSpeed))

/// Moves once a frame.
class MovingPlatformDemo : public Shuttle {
 public:
  bool isUsingFixedUpdate() const override { return false; }
  bool IsSticky() const override { return false; }

 protected:
  void EachFrame() override { Travel(); }
};
BOOST_DESCRIBE_STRUCT(MovingPlatformDemo, (Shuttle), ())

/// Measures how somebody else moves its object.
class WatchedPlatform : public engine::Component, public player::IMovingPlatform {
 public:
  /// The turn is about the axes that the object had before.
  player::PlatformStep GetDeltaPositionAndRotation() const override { return step_; }

 protected:
  void WhenDisabled() override { step_ = {}; }
  virtual engine::Pose CurrentPose() const = 0;
  void Remember() { last_ = CurrentPose(); }
  void Measure();

 private:
  engine::Pose last_;
  player::PlatformStep step_;
};

/// For an object that a script or an animation moves once a frame.
class MovingPlatformTracker : public WatchedPlatform {
 public:
  bool isSticky = false;

  bool isUsingFixedUpdate() const override { return false; }
  bool IsSticky() const override { return isSticky; }

 protected:
  void WhenEnabled() override { Remember(); }
  void WhenStarted() override { Remember(); }
  void EachFrameLate() override { Measure(); }
  engine::Pose CurrentPose() const override;
};
BOOST_DESCRIBE_STRUCT(MovingPlatformTracker, (), (isSticky))

namespace GlidelCharacterControllerDemo {

/// Moves once a frame, between the places of its first two children.
class MovingPlatform : public MovingPlatformDemo {
 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(MovingPlatform, (MovingPlatformDemo), ())

/// For a body. It also knocks pawns away that it runs into, the harder the heavier it is.
class MovingRigidbody : public WatchedPlatform, public engine::ContactListener {
 public:
  engine::Vector3 Velocity() const;
  float Speed() const { return Length(Velocity()); }
  bool isUsingFixedUpdate() const override { return true; }
  bool IsSticky() const override { return false; }

 protected:
  void WhenEnabled() override;
  void EachPhysicsStep() override { Measure(); }
  engine::Pose CurrentPose() const override { return {body_->Position(), body_->Rotation()}; }

 private:
  void WhenContactBegan(const engine::Contact& contact) override;

  engine::Ref<engine::Rigidbody> body_;
};

}  // namespace GlidelCharacterControllerDemo

}  // namespace zevrin::games::course
