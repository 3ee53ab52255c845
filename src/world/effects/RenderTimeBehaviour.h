#pragma once
#include "engine/scene/Types.h"

namespace zevrin::world::effects {

/// Base of a component that changes things just before each frame is drawn, after all else has
/// moved.
class RenderTimeBehaviour : public engine::Component {
 protected:
  virtual void BeforeDrawing() = 0;
  /// For what is only to be seen: puts it back. Who came last before the drawing comes first, so
  /// several can change the same thing.
  virtual void AfterDrawing() {}

  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void BeginFrame();
  void EndFrame();
};

}  // namespace zevrin::world::effects
