#pragma once
#include <boost/describe/class.hpp>

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

namespace zevrin::app {

/// On the player's own avatar: brings him home, to the space's entrance, when he has fallen out of
/// the space. A space that catches him itself, with a trigger below, is left to do so.
class FallGuard : public engine::Component {
 public:
  void SetHome(const engine::Vector3& place, const engine::Quaternion& rotation) {
    home_ = place;
    homeRotation_ = rotation;
  }
  void BringHome();

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector3 home_;
  engine::Quaternion homeRotation_;
  float lastHeight_ = 0;  // at which he stood
};
BOOST_DESCRIBE_STRUCT(FallGuard, (), ())

}  // namespace zevrin::app
