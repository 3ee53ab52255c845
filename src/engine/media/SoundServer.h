#pragma once

namespace engine {

/// What SDL would meet: a PulseAudio server without any output brings it down, and one that doesn't
/// answer would let it wait for ever.
enum class SoundServer { Missing, Fit, Unfit };

SoundServer AskSoundServer();

}  // namespace engine
