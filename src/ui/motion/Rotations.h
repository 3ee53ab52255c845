#pragma once
#include <optional>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "ui/utility/TargetLookRotation.h"

// Components that turn their object. Angles are degrees, speeds degrees a second.

namespace zevrin::ui::motion {

/// Faces the main camera unless it is given a target, and again when that is hidden: cameras take
/// turns.
class TargetLookRotation : public utility::TargetLookRotation {
 public:
  TargetLookRotation() { findMainCamera = true; }

 protected:
  bool HasTarget() const override { return target && target->Owner().IsActiveInHierarchy(); }
};
BOOST_DESCRIBE_STRUCT(TargetLookRotation, (utility::TargetLookRotation), ())

/// Keeps a rotation in the world, whatever its parent does.
class FixedRotation : public engine::Component {
 public:
  engine::Vector3 eulerAngles;
  bool lateUpdate = false;  // after all others have moved

 protected:
  void EachFrame() override {
    if (!lateUpdate) Fix();
  }
  void EachFrameLate() override {
    if (lateUpdate) Fix();
  }

 private:
  void Fix() { GetTransform().SetRotation(engine::Quaternion::Euler(eulerAngles)); }
};
BOOST_DESCRIBE_STRUCT(FixedRotation, (), (eulerAngles, lateUpdate))

/// Spins about its parent's upright axis, from its start on and for ever.
class Rotator : public engine::Component {
 public:
  float speed = 0;   // seconds for a turn
  bool dir = false;  // to the right

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(Rotator, (), (speed, dir))

/// Spins about its own axes.
class RotationBehaviour : public engine::Component {
 public:
  engine::Vector3 rotationSpeed;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(RotationBehaviour, (), (rotationSpeed))

/// Spins about its own axes, can be turned by a scene's events, and finds back to where it began.
class RotateBehaviour : public engine::Component {
 public:
  engine::Vector3 RotationAmount;
  bool resetOnDisable = false;

  /// To the rotation that it had when it was first enabled.
  void ResetRotation();
  void RotateDegrees(const engine::Vector3& eulerRotation) { GetTransform().Turn(eulerRotation); }
  /// About the world's upright axis.
  void RotateY(float degrees) { GetTransform().Turn({0, degrees, 0}, true); }

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  std::optional<engine::Quaternion> initialRotation_;
};
BOOST_DESCRIBE_STRUCT(RotateBehaviour, (),
                      (RotationAmount, resetOnDisable, ResetRotation, RotateDegrees, RotateY))

/// Spins in the plane of a screen, to show that something is loading.
class RectRotator : public engine::Component {
 public:
  float rotateSpeed = 400;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(RectRotator, (), (rotateSpeed))

/// Spins about any axis, after all others have moved.
class ConstantRotation : public engine::Component {
 public:
  enum class Space { World, Self };
  BOOST_DESCRIBE_NESTED_ENUM(Space, World, Self)
  /// How long a frame counts: its game time, that evened out over some frames, its real time, or
  /// always a 60th of a second.
  enum class UpdateType { DeltaTime, SmoothDeltaTime, UnscaledDeltaTime, Constant };
  BOOST_DESCRIBE_NESTED_ENUM(UpdateType, DeltaTime, SmoothDeltaTime, UnscaledDeltaTime, Constant)

  Space space = Space::World;
  engine::Vector3 rotationAxis = engine::Vector3::up;
  float degreePerSecond = 90;
  UpdateType updateType = UpdateType::DeltaTime;

  void SetRotationPerSecond(float degrees) { degreePerSecond = degrees; }
  void SetXRotationAxis(float x) { rotationAxis.x = x; }
  void SetYRotationAxis(float y) { rotationAxis.y = y; }
  void SetZRotationAxis(float z) { rotationAxis.z = z; }

 protected:
  void EachFrameLate() override;

 private:
  float TimeStep();
  std::optional<float> smoothStep_;
};
BOOST_DESCRIBE_STRUCT(ConstantRotation, (),
                      (space, rotationAxis, degreePerSecond, updateType, SetRotationPerSecond,
                       SetXRotationAxis, SetYRotationAxis, SetZRotationAxis))

/// Spins, with each piece below it drawn out along that piece's own up.
class TopFoldout : public engine::Component {
 public:
  float RotationSpeed = 0;
  float PieceOffset = 0;  // metres

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  std::vector<engine::Ref<engine::Transform>> pieces_;
};
BOOST_DESCRIBE_STRUCT(TopFoldout, (), (RotationSpeed, PieceOffset))

}  // namespace zevrin::ui::motion
