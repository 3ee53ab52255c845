#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"

namespace engine {

/// Pixels, row by row from the bottom.
struct Picture {
  int width = 0;
  int height = 0;
  std::vector<Color32> pixels;
};

/// No picture from outside has a longer side than this.
inline constexpr int kLongestSide = 8192;

/// Reads a PNG, JPEG, BMP or GIF file (of a GIF, its first picture). A photo stands as it was
/// taken. Throws std::runtime_error when it is none, or too large; that shows before memory is
/// taken. May be called from any thread.
Picture ReadPicture(std::string_view octets);
/// As it lies in the file: a model's places on a picture are those of what is stored.
Picture ReadStoredPicture(std::string_view octets);

/// The octets of a PNG file.
std::string WritePng(const Picture& picture);

/// The same picture in another size.
Picture Resized(const Picture& picture, int width, int height);

}  // namespace engine
