#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::world::props {

/// Stays upright, with its heading.
class LookUp : public engine::Component {
 protected:
  void EachFrame() override;
};

/// Turns as the main camera does.
class BillBoard : public engine::Component {
 protected:
  void EachFrameLate() override;
};

/// Spins about those of its own axes that are marked.
class Rotator2 : public engine::Component {
 public:
  float speed = 0;  // degrees a second
  bool ForwardX = false, ForwardY = false, ForwardZ = false;
  bool ReverseX = false, ReverseY = false, ReverseZ = false;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(Rotator2, (),
                      (speed, ForwardX, ForwardY, ForwardZ, ReverseX, ReverseY, ReverseZ))

/// Turns some objects once around, each where it is.
class RotateLeaves : public engine::Component {
 public:
  static constexpr float kSeconds = 36;

  std::vector<engine::Ref<engine::Transform>> leaves;
  bool IsRotating = false;
  float Timer = kSeconds;

  void StartTimer();

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(RotateLeaves, (), (leaves, IsRotating, Timer, StartTimer))

/// Bobs about the height at which it starts.
class MoveUpAndDown : public engine::Component {
 public:
  float speed = 5;  // radians a second
  float height = 0.5f;

 protected:
  void WhenStarted() override { middle_ = GetTransform().Position().y; }
  void EachFrame() override;

 private:
  float middle_ = 0;
};
BOOST_DESCRIBE_STRUCT(MoveUpAndDown, (), (speed, height))

/// Jumps to a target when asked, and may sway from side to side.
class MoveToTargetBehaviour : public engine::Component {
 public:
  engine::Ref<engine::Transform> _target;
  bool _isWindingX = false;
  int _windingSpeed = 20;  // how far

  void MoveToTarget(float duration);
  void MoveToTargetFromStart() { StartRoutine(StartOver()); }

 protected:
  void WhenCreated() override { startPosition_ = GetTransform().LocalPosition(); }
  void EachFrame() override;

 private:
  engine::Routine StartOver();

  engine::Vector3 startPosition_;
};
BOOST_DESCRIBE_STRUCT(MoveToTargetBehaviour, (),
                      (_target, _isWindingX, _windingSpeed, MoveToTarget, MoveToTargetFromStart))

/// A thing that rises and then hops to a target, or back to where it was created.
class Hopper : public engine::Component {
 public:
  engine::Event<> onMoveToDefaultFinished, onMoveToTargetFinished;
  bool _IsOnPlace = false;

  bool IsOnPlace() const { return _IsOnPlace; }
  /// True sends it to the target, false home.
  void SetIsOnPlace(bool isOnPlace);
  /// Each half of the way takes that long. It doesn't change IsOnPlace().
  void SwitchBetweenPositions(bool toTarget, float duration);

 protected:
  static constexpr float kSeconds = 2;

  virtual const engine::Transform& Target() const = 0;
  void HopToOtherPlace() { SwitchBetweenPositions(!_IsOnPlace, kSeconds); }
  void WhenCreated() override;

 private:
  void Hop(bool toTarget, float duration);

  engine::Vector3 awakePosition_;
  engine::Quaternion awakeRotation_;
};
BOOST_DESCRIBE_STRUCT(Hopper, (),
                      (onMoveToDefaultFinished, onMoveToTargetFinished, _IsOnPlace,
                       SwitchBetweenPositions))

class ObjectMover : public Hopper {
 public:
  engine::Ref<engine::Transform> targetPosition;

  void TogglePositions() { HopToOtherPlace(); }

 private:
  const engine::Transform& Target() const override { return *targetPosition; }
};
BOOST_DESCRIBE_STRUCT(ObjectMover, (Hopper), (targetPosition, TogglePositions))

class MoveItemBack : public Hopper {
 public:
  engine::Ref<engine::SceneObject> Ref;

  void Toggle() { HopToOtherPlace(); }
  void MoveToDefault() { HopToOtherPlace(); }

 private:
  const engine::Transform& Target() const override { return Ref->GetTransform(); }
};
BOOST_DESCRIBE_STRUCT(MoveItemBack, (Hopper), (Ref, Toggle, MoveToDefault))

/// A block that sinks a moment after it is set off, and is put back a while later.
class CCGameIceFall : public engine::Component {
 public:
  float moveDistance = 15;
  float duration = 3;
  // Seconds from when it is set off. Later runs take 1 and 4.
  float TimerFall = 0.4f;
  float TimerReset = 4;
  bool IsStartTimerFall = false;

  void StartTimerFall() { IsStartTimerFall = true; }

 protected:
  void WhenStarted() override { startPosition_ = GetTransform().Position(); }
  void EachFrame() override;

 private:
  void Fall(float seconds);

  engine::Vector3 startPosition_;
  float elapsedTime_ = 0;
};
BOOST_DESCRIBE_STRUCT(CCGameIceFall, (),
                      (moveDistance, duration, TimerFall, TimerReset, IsStartTimerFall,
                       StartTimerFall))

}  // namespace zevrin::world::props
