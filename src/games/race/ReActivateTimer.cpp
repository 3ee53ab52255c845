/*
 * Waits frame by frame until the delay is over, then activates the object.
 */
#include "games/race/ReActivateTimer.h"

#include "engine/loop/Clock.h"
#include "engine/platform/Application.h"

namespace zevrin::games::race {

engine::Task<> ReActivateTimer::Reactivate(engine::Ref<engine::SceneObject> object, float delay) {
  const double end = engine::Clock::Now() + delay;
  do {
    co_await engine::NextFrame();
    // Checked after each wait, as the object may meanwhile be destroyed or activated by others.
    if (engine::Application::IsQuitting() || !object || object->IsActiveInHierarchy()) co_return;
  } while (engine::Clock::Now() < end);
  object->SetActive(true);
}

}  // namespace zevrin::games::race
