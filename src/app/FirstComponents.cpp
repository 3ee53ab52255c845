#include "app/FirstComponents.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Transform.h"

namespace zevrin::app {

void Timer::WhenEnabled() {
  StopRoutines();
  StartRoutine(Tick());
}

engine::Routine Timer::Tick() {
  for (;;) {
    co_await engine::Delay(interval);
    OnElapsed.Raise();
  }
}

void Mover::WhenStarted() {
  start_ = GetTransform().LocalPosition();
}

void Mover::EachFrame() {
  const auto share = engine::PingPong(static_cast<float>(engine::Clock::Now()) / seconds, 1);
  GetTransform().SetLocalPosition(start_ + way * share);
}

void Counter::Add(int amount) {
  count += amount;
  engine::LogInfo(label + ": " + engine::ToText(count), this);
}

void RegisterFirstComponents() {
  engine::Types::Add<Timer>();
  engine::Types::Add<Mover>();
  engine::Types::Add<Counter>();
}

}  // namespace zevrin::app
