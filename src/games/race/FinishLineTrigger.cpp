/*
 * Marks the frame in which the player enters a line, then stamps the time and raises onReached.
 * The marks come first because a clock listening to that event asks for them at once.
 */
#include "games/race/FinishLineTrigger.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/Format.h"

namespace zevrin::games::race {

void FinishLineTrigger::OnFinishLineTriggered() {
  reachedTimestamp = static_cast<float>(engine::Clock::Now());
  engine::LogInfo(
      engine::Format("[FinishLineTrigger] reached {0} at {1}", Owner().name, reachedTimestamp));
  // Called directly, this method leaves the frame marks as they were.
  onReached.Raise();
}

bool FinishLineTrigger::IsCrossed() const {
  return crossedIn_ == engine::Clock::Frame();
}

bool FinishLineTrigger::IsAnyCrossed() {
  return anyCrossedIn_ == engine::Clock::Frame();
}

void FinishLineTrigger::WhenPlayerEntered(engine::Collider&) {
  crossedIn_ = anyCrossedIn_ = engine::Clock::Frame();
  OnFinishLineTriggered();
}

}  // namespace zevrin::games::race
