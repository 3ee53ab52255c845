#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Transform.h"

namespace zevrin::player {

/// Turns its object as another one turns, with a springy lead: the faster that turns, the further
/// this is ahead.
class SpringAim : public engine::Component {
 public:
  engine::Ref<engine::Transform> targetTransform;
  float rotationRate = 10;  // per second
  float inertiaRate = 10;
  float angularVelocityModifier = 0.1f;
  float maxSpringAngle = 50;  // degrees

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  engine::Quaternion inertRotation_;  // lags behind the target
  engine::Vector3 lead_;              // degrees
};
BOOST_DESCRIBE_STRUCT(SpringAim, (),
                      (targetTransform, rotationRate, inertiaRate, angularVelocityModifier,
                       maxSpringAngle))

}  // namespace zevrin::player
