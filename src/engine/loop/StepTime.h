#pragma once

namespace engine {

/// For a program that keeps up with real time: a frame makes up for no more than it can step
/// through in so long. Where each fixed step takes long, as with a thousand bodies in a heap, these
/// go on slowly then, and the program is still of use.
void LimitStepTime(double seconds);

}  // namespace engine
