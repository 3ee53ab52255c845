#pragma once
#include <optional>

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace zevrin::app {

/// The player looks around by dragging the picture, but for things in it that can be dragged
/// themselves. At other times the pointer is free for what is on the screen.
class DragToLook : public engine::Component {
 protected:
  void EachFrame() override;
  void EachFrameLate() override;
  void WhenDisabled() override { Let(); }

 private:
  void Let();

  std::optional<engine::Vector2> pressed_;  // where he has taken hold of the picture
  bool isDragging_ = false;
};

}  // namespace zevrin::app
