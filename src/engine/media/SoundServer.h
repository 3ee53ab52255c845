#pragma once

namespace engine {

/// Whether SDL can begin with the machine's sound: a PulseAudio server without any output brings it
/// down, and one that doesn't answer would let it wait for ever. Also true where there is no such
/// server.
bool IsSoundServerFit();

}  // namespace engine
