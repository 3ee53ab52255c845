#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/math/Quaternion.h"
#include "engine/scene/Transform.h"
#include "engine/text/Enumeration.h"

namespace zevrin::player {

/// What a direction is relative to.
enum class Space { World, Self };
BOOST_DESCRIBE_ENUM(Space, World, Self)

/// What a player steers: it is told where he looks and where he wants to go. How a body follows is
/// up to the motor that derives from it. Values that are no numbers are refused.
class AbstractPawn : public engine::Component {
 public:
  /// Of the move direction; Self: relative to the look rotation.
  Space moveDirectionSpace = Space::Self;

  /// In the world.
  const engine::Quaternion& LookRotation() const { return lookRotation_; }
  virtual void SetLookRotation(const engine::Quaternion& rotation);

  /// x is right, z is forward.
  const engine::Vector3& MoveDirection() const { return moveDirection_; }
  virtual void SetMoveDirection(const engine::Vector3& direction);
  /// Wins over the next SetMoveDirection(), so that the player's input doesn't undo it at once.
  virtual void AddMoveDirection(const engine::Vector3& direction);

 protected:
  /// The move direction in the world, as long as it was given.
  engine::Vector3 WantedDirection() const;
  /// How a body turns to where the player looks. One that stands turns only when that is so many
  /// degrees aside.
  std::optional<engine::Quaternion> TurnToLook(const engine::Transform& body, bool isStanding,
                                               float snapAngle) const;

 private:
  engine::Quaternion lookRotation_ = engine::Quaternion::identity;
  engine::Vector3 moveDirection_;
  bool isMoveDirectionOverridden_ = false;
};
BOOST_DESCRIBE_STRUCT(AbstractPawn, (),
                      (moveDirectionSpace, SetLookRotation, SetMoveDirection, AddMoveDirection))

}  // namespace zevrin::player
