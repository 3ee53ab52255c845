#pragma once

namespace engine {

/// Between two frames: the machine has slept so long. The unscaled clock goes on by that, as the
/// others have. But no frame has lasted so long: a film that ran goes on where it was.
void PassAsleep(double seconds);

}  // namespace engine
