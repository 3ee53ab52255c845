#pragma once
#include <cstddef>
#include <string_view>

#include "engine/media/Picture.h"

namespace engine {

/// Reads the first picture of some octets and takes it away from them, but for its end mark. Of one
/// that is cut off there is what has come. Throws std::runtime_error when it is none, or too large.
Picture ReadJpeg(std::string_view& octets);

/// Throws std::runtime_error when a picture is too large, or can't be in so few octets: what is
/// missing would be filled with one colour, at the cost of a whole picture.
void CheckSize(int width, int height, std::size_t octets);

}  // namespace engine
