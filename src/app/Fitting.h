#pragma once
#include "engine/scene/Component.h"

namespace zevrin::app {

/// Lets the player see himself from the front, to choose his clothes.
class Fitting : public engine::Component {
 protected:
  void WhenEnabled() override { Turn(true); }
  void WhenDisabled() override { Turn(false); }

 private:
  static void Turn(bool isFaced);
};

}  // namespace zevrin::app
