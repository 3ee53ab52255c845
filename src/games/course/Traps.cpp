/*
 * Traps keep one triggered flag that a player's entry sets and a reset clears, and tell listeners
 * about each change. A sinking plate reads that flag every frame and resets itself at the bottom.
 * Fading plates keep no flag: an entry starts a delayed routine, which hides the plate and starts
 * the next one to show it.
 */
#include "games/course/Traps.h"

#include "engine/animation/Animator.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "player/interaction/PlayerSigns.h"

namespace zevrin::games::course {

void Trap::SetTriggered(bool triggered) {
  if (std::exchange(wasTriggered_, triggered) != triggered) onStateChanged.Raise(triggered);
}

void Trap::TriggerTrap() {
  // Raised before the flag is set, so listeners still find WasTriggered() false here.
  onTriggered.Raise();
  SetTriggered(true);
}

void Trap::ResetTrap() {
  SetEnabled(true);
  SetTriggered(false);
}

void Trap::WhenDisabled() {
  // Still enabled means that only the object was deactivated; the trap then keeps its triggered
  // state.
  if (IsEnabled()) return;
  onEnabled.Raise(false);
  SetTriggered(false);
}

void Trap::WhenTriggerEntered(engine::Collider& other) {
  if (IsEnabled() && !wasTriggered_ && player::interaction::HasPlayerTag(other.Owner()))
    TriggerTrap();
}

void TrapPlatform::WhenEnabled() {
  engine::LogInfo("[TrapPlatform] enabled");
  Trap::WhenEnabled();
}

void TrapPlatform::WhenDisabled() {
  engine::LogInfo("[TrapPlatform] disabled");
  Trap::WhenDisabled();
}

void SinkingPlatform::ResetTrap() {
  Trap::ResetTrap();
  sinkDistance_ = 0;
}

void SinkingPlatform::WhenStarted() {
  startPos_ = GetTransform().Position();
}

void SinkingPlatform::EachFrame() {
  if (!WasTriggered()) return;
  // With speed 1 and time 3 it sinks 3 m; the reset then zeroes the distance, so the same frame
  // puts it back at startPos_.
  if (sinkDistance_ < sinkingSpeed * sinkingTime) {
    sinkDistance_ += static_cast<float>(engine::Clock::Delta()) * sinkingSpeed;
  } else {
    ResetTrap();
  }
  GetTransform().SetPosition(startPos_ - GetTransform().Up() * sinkDistance_);
}

void FadePlatform::WhenTriggerEntered(engine::Collider&) {
  StartRoutine(After(engine::Random::Range(1.f, 2.f), &FadePlatform::HidePlatform));
}

void FadePlatform::HidePlatform() {
  SetHidden(true);
  StartRoutine(After(5, &FadePlatform::ShowPlatform));
}

engine::Routine FadePlatform::After(float seconds, void (FadePlatform::*step)()) {
  co_await engine::Delay(seconds);
  (this->*step)();
}

void FadePlatform::SetHidden(bool hidden) {
  if (auto* animator = Owner().Get<engine::Animator>()) animator->SetBool("HidePlatform", hidden);
}

}  // namespace zevrin::games::course
