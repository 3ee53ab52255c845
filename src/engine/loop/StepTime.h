#pragma once

namespace engine {

/// For a program that keeps up with real time: no frame begins a further fixed step after so long.
/// What is left out is not made up for. So a thousand bodies in a heap move slowly, and the program
/// is still of use.
void LimitStepTime(double seconds);

}  // namespace engine
