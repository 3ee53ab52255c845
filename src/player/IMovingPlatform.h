#pragma once
#include "engine/math/Quaternion.h"

namespace zevrin::player {

/// How a platform moved in its last step: a way in the world, and a turn.
struct PlatformStep {
  engine::Vector3 position;
  engine::Quaternion rotation = engine::Quaternion::identity;
};

/// Implemented by a component of an object that moves in steps and carries the pawns that stand on
/// it.
class IMovingPlatform {
 public:
  virtual ~IMovingPlatform() = default;

  /// Whether it moves in physics steps; else it moves once a frame.
  virtual bool isUsingFixedUpdate() const = 0;
  /// Whether it also takes its pawns down with it. They leave such a platform without its speed.
  virtual bool IsSticky() const = 0;
  virtual PlatformStep GetDeltaPositionAndRotation() const = 0;
};

}  // namespace zevrin::player
