#pragma once
#include <boost/describe/class.hpp>

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

namespace zevrin::app {

/// On the player's own avatar: brings him back to where he arrived when he has fallen out of the
/// space. A space that catches him itself, with a trigger below, is left to do so.
class FallGuard : public engine::Component {
 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector3 arrival_;
  engine::Quaternion arrivalRotation_;
  float lastHeight_ = 0;  // at which he stood
};
BOOST_DESCRIBE_STRUCT(FallGuard, (), ())

}  // namespace zevrin::app
