#pragma once
#include <boost/describe/class.hpp>
#include <span>

#include "engine/core/Ref.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

class Collider;

/// What a character bumped into on its way.
struct MoveContact {
  Vector3 position;
  Vector3 normal;  // away from what was touched
  Ref<Collider> collider;
};

/// Takes the capsule of a character through the world. Whatever it is asked for, it doesn't pass
/// through anything solid, and what moves into it pushes it aside. Only other characters let it
/// through: those of a network are seen late, and two who made room for each other's past would
/// never stop. Its object has a CapsuleCollider and a kinematic Rigidbody.
class CharacterMover : public Component {
 public:
  /// On the ground: it stays on the floor, climbs steps and follows descents, unless the way leads
  /// up. Otherwise it slides along whatever it meets.
  bool isInWalkMode = true;
  float maxFloorAngle = 45;    // degrees; what is steeper is no floor
  float maxStepHeight = 0.3f;  // metres

  static constexpr std::size_t kMostContacts = 16;

  /// Whether ground with this normal can be stood on.
  bool IsFloor(const Vector3& normal) const;

  /// Whether its weight would take it down from where it is. Between steep slopes it is stuck.
  bool CanFall() const;

  /// Moves by a way in the world. Returns how many contacts it has written.
  std::size_t Move(const Vector3& way, std::span<MoveContact> contacts = {});

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(CharacterMover, (), (isInWalkMode, maxFloorAngle, maxStepHeight))

}  // namespace engine
