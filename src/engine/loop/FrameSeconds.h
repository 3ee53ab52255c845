#pragma once
#include "engine/loop/Clock.h"

namespace engine {

/// The game time of this frame, as exact as places and angles are.
inline float FrameSeconds() {
  return static_cast<float>(Clock::Delta());
}

}  // namespace engine
