/*
 * Fades a graphic's alpha in a routine; a new call stops the last one first, so only one writes to
 * alpha.
 */
#include "engine/ui/Graphic.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace engine {

void Graphic::FadeAlpha(float to, float seconds) {
  fade_.Stop();
  if (seconds > 0 && Owner().IsActiveInHierarchy()) {
    fade_ = StartRoutine(Fade(to, seconds));
  } else {
    alpha = to;
  }
}

Routine Graphic::Fade(float to, float seconds) {
  // A fade that takes over starts from where the last one was.
  const float from = alpha;
  const double start = Clock::Now();
  while (alpha != to) {
    co_await NextFrame();
    alpha = Lerp(from, to, static_cast<float>(Clock::Now() - start) / seconds);
  }
}

}  // namespace engine
