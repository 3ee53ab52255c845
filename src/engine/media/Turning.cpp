/*
 * Finds the orientation noted in a JPEG's Exif block and rearranges pixels so that they stand
 * upright. TurningOf() turns the noted number into two mirrorings and a swap of the sides;
 * Turned() expresses these as a starting pixel and two signed steps through the source. Its result
 * is stored from the bottom row up.
 */
#include "engine/media/Turning.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

#include "engine/loop/Allowance.h"

namespace engine {

Turning TurningOf(std::string_view photo) {
  constexpr std::string_view kBegin("Exif\0\0", 6);
  constexpr std::size_t kHead = 1 << 16;
  const auto begin = photo.substr(0, kHead).find(kBegin);
  if (!photo.starts_with("\xff\xd8") || begin == photo.npos) return {};
  const std::string_view notes = photo.substr(begin + kBegin.size());
  const bool isBigEndian = notes.starts_with("MM");
  // Puts octets together in the byte order that the notes declare: 01 12 after "MM" and 12 01
  // otherwise both give 0x112.
  const auto number = [&](std::size_t at, std::size_t size) {  // 0 beyond the end
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < size && at + size <= notes.size(); ++i) {
      const auto octet = static_cast<std::uint8_t>(notes[at + i]);
      value |= std::uint32_t{octet} << 8 * (isBigEndian ? size - 1 - i : i);
    }
    return value;
  };
  constexpr std::uint32_t kOrientation = 0x112;
  // Indexed by the noted value; 0 and 1 leave the picture as it is.
  constexpr std::array<Turning, 9> kMeanings{{{},
                                              {},
                                              {.fromRight = true},
                                              {.fromRight = true, .fromBottom = true},
                                              {.fromBottom = true},
                                              {.swapsSides = true},
                                              {.swapsSides = true, .fromBottom = true},
                                              {true, true, true},
                                              {.swapsSides = true, .fromRight = true}}};
  const std::size_t list = number(4, 4);
  // A list beyond the end has a count of 0, so the loop doesn't run. The count has two octets and
  // is at most 65535.
  for (std::size_t i = 0, count = number(list, 2); i < count; ++i) {
    const std::size_t entry = list + 2 + 12 * i;
    if (number(entry, 2) != kOrientation) continue;
    const std::uint32_t value = number(entry + 8, 2);
    return value < kMeanings.size() ? kMeanings[value] : Turning();
  }
  return {};
}

Picture Turned(Picture picture, const Turning& turning) {
  if (turning == Turning()) return picture;
  const MemoryTurn turn(picture.pixels.size() * sizeof(Color32));
  // The picture's last row is its uppermost, so the walk begins there and goes down by a negative
  // row step.
  const auto* top = picture.pixels.data() + std::size_t(picture.height - 1) * picture.width;
  return Turned(top, -picture.width, picture.width, picture.height, turning);
}

Picture Turned(const Color32* pixels, std::ptrdiff_t row, int width, int height,
               const Turning& turning) {
  std::ptrdiff_t column = 1;
  if (turning.fromRight) pixels += width - 1, column = -1;
  if (turning.fromBottom) pixels += row * (height - 1), row = -row;
  // Comes last, as the mirrorings are meant for the stored sides. With swapsSides and fromBottom,
  // a source 3 wide and 2 high becomes 2 wide and 3 high, and its first column, read upwards,
  // becomes the top row.
  if (turning.swapsSides) std::swap(width, height), std::swap(row, column);
  Picture picture{width, height, std::vector<Color32>(std::size_t(width) * height)};
  // In squares, whose rows and columns are both near each other.
  constexpr int kSide = 64;
  for (int top = 0; top < height; top += kSide) {
    for (int left = 0; left < width; left += kSide) {
      for (int y = top; y < std::min(top + kSide, height); ++y) {
        const Color32* from = pixels + row * y + column * left;
        // y counts from the top, but the rows are stored from the bottom.
        Color32* into = &picture.pixels[std::size_t(height - 1 - y) * width];
        for (int x = left; x < std::min(left + kSide, width); ++x, from += column) into[x] = *from;
      }
    }
  }
  return picture;
}

}  // namespace engine
