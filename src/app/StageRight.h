#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Event.h"

namespace zevrin::app {

/// Tells whether the player may show something on the space's stage: in a meetup that takes a
/// right, public rooms know none.
class StageRight : public engine::Component {
 public:
  engine::Event<bool> OnAllowed;

 protected:
  void EachFrame() override;

 private:
  std::optional<bool> isAllowed_;
};
BOOST_DESCRIBE_STRUCT(StageRight, (), (OnAllowed))

}  // namespace zevrin::app
