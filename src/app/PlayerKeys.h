#pragma once
#include "engine/scene/Component.h"

namespace zevrin::app {

/// Leaves the keys of the player on its object to text fields while he writes, to open screens and
/// to other windows; those for walking to what he steers; and the wheel to what it is over.
class PlayerKeys : public engine::Component {
 protected:
  void EachFrame() override;

 private:
  void HoldLegs();

  bool isSteering_ = false;
};

}  // namespace zevrin::app
