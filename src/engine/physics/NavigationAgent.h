#pragma once
#include <optional>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {

/// Walks its object to a place, on level ground and around the solid colliders that have no body.
/// Where it finds no way it goes as near as it can. The way is planned when the destination is set.
class NavigationAgent : public Component {
 public:
  float speed = 3.5f;        // metres a second
  float angularSpeed = 120;  // degrees a second, to face where it goes
  float radius = 0.5f;       // what it keeps clear of walls
  bool isStopped = false;    // it keeps its way meanwhile

  const std::optional<Vector3>& Destination() const { return destination_; }
  void SetDestination(const Vector3& place);
  /// Along its way.
  float RemainingDistance() const;

 protected:
  void EachFrame() override;

 private:
  bool IsFree(const Vector3& from, const Vector3& to) const;
  std::vector<Vector3> FindWay(const Vector3& goal) const;

  std::optional<Vector3> destination_;
  Vector3 plannedFor_;
  std::vector<Vector3> way_;  // its corners, the next one last
};
BOOST_DESCRIBE_STRUCT(NavigationAgent, (), (speed, angularSpeed, radius, isStopped, SetDestination))

}  // namespace engine
