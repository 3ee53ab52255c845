#pragma once
#include <string>

namespace engine {

/// Makes the graphics library ready for calls: the program's window brings it, without one it draws
/// in memory. Throws std::runtime_error when the machine has none.
void RequireGraphics();

inline constexpr const char* kGraphicsInterface = "OpenGL ES 3";
/// What draws, as its driver calls it. Throws as above.
std::string GraphicsDeviceName();

}  // namespace engine
