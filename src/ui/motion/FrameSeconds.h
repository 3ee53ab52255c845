#pragma once
#include "engine/loop/Clock.h"

namespace zevrin::ui::motion {

/// The game time of this frame, as exact as places and angles are.
inline float FrameSeconds() {
  return static_cast<float>(engine::Clock::Delta());
}

}  // namespace zevrin::ui::motion
