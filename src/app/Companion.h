#pragma once
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"

namespace zevrin::app {

/// Keeps its object where it is beside another: a little behind its movements, but not behind a
/// jump, as through a portal.
class Companion : public engine::Component {
 public:
  engine::Ref<engine::Transform> leader;

 protected:
  void WhenStarted() override;
  void EachFrameLate() override;

 private:
  engine::Vector3 beside_, velocity_;
  engine::Vector3 led_;  // to where the other was
};
BOOST_DESCRIBE_STRUCT(Companion, (), (leader))

}  // namespace zevrin::app
