#include "world/effects/RenderTimeBehaviour.h"

#include "engine/core/Guard.h"
#include "engine/view/View.h"

namespace zevrin::world::effects {
namespace {

using engine::View;

/// Those that have something to put back.
std::vector<RenderTimeBehaviour*>& Begun() {
  static auto* begun = new std::vector<RenderTimeBehaviour*>;
  return *begun;
}

}  // namespace

void RenderTimeBehaviour::WhenEnabled() {
  View::OnBeginFrame().Add(this, &RenderTimeBehaviour::BeginFrame);
  View::OnEndFrame().Add(this, &RenderTimeBehaviour::EndFrame);
}

void RenderTimeBehaviour::WhenDisabled() {
  View::OnBeginFrame().Remove(this, &RenderTimeBehaviour::BeginFrame);
  View::OnEndFrame().Remove(this, &RenderTimeBehaviour::EndFrame);
  if (std::erase(Begun(), this) > 0) AfterDrawing();
}

void RenderTimeBehaviour::BeginFrame() {
  if (!IsActiveAndEnabled()) return;  // an earlier one has switched it off
  Begun().push_back(this);
  engine::Guarded("Before the drawing", this, [this] { BeforeDrawing(); });
}

// The first that hears of the end does it for all.
void RenderTimeBehaviour::EndFrame() {
  while (!Begun().empty()) {
    RenderTimeBehaviour* last = Begun().back();
    Begun().pop_back();
    engine::Guarded("After the drawing", last, [last] { last->AfterDrawing(); });
  }
}

}  // namespace zevrin::world::effects
