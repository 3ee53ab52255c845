#include "app/Companion.h"

#include "engine/loop/Clock.h"

namespace zevrin::app {

void Companion::WhenStarted() {
  beside_ = GetTransform().Position() - leader->Position();
}

void Companion::EachFrameLate() {
  constexpr float kSeconds = 0.15f;
  GetTransform().SetPosition(engine::SmoothDamp(
      GetTransform().Position(), leader->Position() + beside_, velocity_, kSeconds,
      std::numeric_limits<float>::infinity(), static_cast<float>(engine::Clock::Delta())));
}

}  // namespace zevrin::app
