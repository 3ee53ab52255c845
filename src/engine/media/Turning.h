#pragma once
#include <cstddef>
#include <string_view>

#include "engine/media/Picture.h"

namespace engine {

/// How a stored picture is turned so that it stands as it was seen. Cameras store what comes from
/// the sensor, and say how they were held.
struct Turning {
  bool swapsSides = false;  // its columns become the rows
  bool fromRight = false;   // each row is read from its end
  bool fromBottom = false;  // and the last row comes first

  friend bool operator==(const Turning&, const Turning&) = default;
};

/// What the camera has noted in a JPEG's octets. None if there is nothing, or nonsense.
Turning TurningOf(std::string_view photo);

Picture Turned(Picture picture, const Turning& turning);
/// The same of pixels from the upper left, with so many from one row to the next.
Picture Turned(const Color32* pixels, std::ptrdiff_t row, int width, int height,
               const Turning& turning);

}  // namespace engine
