#pragma once

namespace engine {

/// Makes the graphics library ready for calls: the program's window brings it, without one it draws
/// in memory. Throws std::runtime_error when the machine has none.
void RequireGraphics();

}  // namespace engine
