#pragma once
#include "engine/scene/Component.h"
#include "engine/ui/Button.h"

namespace zevrin::app {

/// Beside a text field, whose Enter presses a button by it. While that can't be pressed, because
/// something is missing still, the person types on.
class EnterPresses : public engine::Component {
 public:
  engine::Ref<engine::Button> button;

  void Press();
};
BOOST_DESCRIBE_STRUCT(EnterPresses, (), (button, Press))

}  // namespace zevrin::app
