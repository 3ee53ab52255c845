/*
 * Decodes picture files into rows that start at the bottom, writes them as PNG and resizes them.
 * ReadPicture turns what ReadStoredPicture gives; that one sends JPEG to ReadJpeg, GIF to
 * GifReader and the rest to stb. The size in the header is checked first, and from it comes the
 * limit in mostAtOnce, which TakeMemory enforces on stb while it decodes.
 */
#include "engine/media/Picture.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <stdexcept>

#include "engine/loop/Allowance.h"
#include "engine/media/Jpeg.h"
#include "engine/media/Turning.h"

// What a packed file unfolds to has nothing to do with the size of its picture, so stb gets no more
// at once than that needs.
namespace {
constexpr std::size_t kSpare = 1 << 20;
// The largest single request stb may make for the picture at hand. Each thread has its own, so
// pictures can be read side by side. Zero means that a request went over it.
thread_local std::size_t mostAtOnce = 0;
// One request over the limit sets it to 0, so that later ones fail too and Refuse can tell the
// reason. With no block before, realloc acts as malloc.
void* TakeMemory(void* before, std::size_t size) {
  if (size > mostAtOnce) mostAtOnce = 0;
  return mostAtOnce > 0 && engine::Allowance::Lasts() ? std::realloc(before, size) : nullptr;
}
}  // namespace

// These must stand before stb_image.h is included, and all three together, as it demands.
// stb_image_write takes its memory through macros of its own and isn't limited by them.
#define STBI_MALLOC(size) TakeMemory(nullptr, size)
#define STBI_REALLOC(memory, size) TakeMemory(memory, size)
#define STBI_FREE(memory) std::free(memory)
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_NO_STDIO
#define STBI_FAILURE_USERMSG
#define STBI_ONLY_PNG
#define STBI_ONLY_BMP
#define STBI_ONLY_GIF
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb_image.h>
#include <stb_image_write.h>
#pragma GCC diagnostic pop

namespace engine {
namespace {

/// A GIF's first picture. Its codes may go on for hours after the last row, so they end there.
class GifReader {
 public:
  // Keeps a view, not a copy: the octets must outlive the reader.
  explicit GifReader(std::string_view octets) : left_(octets) {}
  // stb leaves these blocks to its caller. Those it never took are null, which free accepts.
  ~GifReader() {
    for (void* memory : {gif_.out, gif_.background, gif_.history}) std::free(memory);
  }
  GifReader(const GifReader&) = delete;
  GifReader& operator=(const GifReader&) = delete;

  /// None if it is broken. Lives as long as the reader.
  const stbi_uc* Read() {
    stbi_io_callbacks access{TakeNext, Skip, IsAtEnd};
    stbi__context context;
    stbi__start_callbacks(&context, &access, this);
    int channels = 0;
    const stbi_uc* read = stbi__gif_load_next(&context, &gif_, &channels, 4, nullptr);
    // At the end of the file stb returns another pointer that is neither null nor pixels, so
    // comparing with null wouldn't do.
    return read == gif_.out ? read : nullptr;  // it may have ended without a picture
  }

 private:
  // Before the first picture begins, both positions are 0 and would look full; the colour table
  // tells the difference.
  bool IsFull() const { return gif_.color_table && gif_.cur_y >= gif_.max_y; }

  static int TakeNext(void* reader, char* into, int size) {
    auto& self = *static_cast<GifReader*>(reader);
    // For stb, 0 means the end of the file, which stops its decoding.
    if (self.IsFull() || !Allowance::Lasts()) return 0;
    const auto count = self.left_.copy(into, static_cast<std::size_t>(size));
    self.left_.remove_prefix(count);
    return static_cast<int>(count);
  }
  static void Skip(void* reader, int size) {
    auto& left = static_cast<GifReader*>(reader)->left_;
    left.remove_prefix(std::min(left.size(), static_cast<std::size_t>(size)));
  }
  static int IsAtEnd(void* reader) { return static_cast<GifReader*>(reader)->left_.empty(); }

  std::string_view left_;
  stbi__gif gif_{};
};

/// It doesn't always say what it misses.
[[noreturn]] void Refuse(const std::string& what) {
  // TakeMemory has set the limit to 0 if it was exceeded; stb itself would only speak of missing
  // memory.
  const char* reason = mostAtOnce > 0 ? stbi_failure_reason() : "It unfolds to more than its size";
  throw std::runtime_error(reason ? what + ": " + reason : what);
}

}  // namespace

Picture ReadPicture(std::string_view octets) {
  return Turned(ReadStoredPicture(octets), TurningOf(octets));
}

Picture ReadStoredPicture(std::string_view octets) {
  constexpr double kSeconds = 30;  // the largest takes 3 s on a good computer
  const Allowance allowance(kSeconds);
  // stb is built here without its JPEG reader. The allowance above already covers this branch.
  if (octets.starts_with("\xff\xd8")) return ReadJpeg(octets);
  const auto* data = reinterpret_cast<const stbi_uc*>(octets.data());
  const int size = static_cast<int>(std::min<std::size_t>(octets.size(), 1 << 30));
  int width = 0, height = 0, channels = 0;
  // Enough for the header, and it clears a 0 that an earlier picture on this thread may have left.
  mostAtOnce = kSpare;
  if (!stbi_info_from_memory(data, size, &width, &height, &channels)) {
    Refuse("This is no picture");
  }
  CheckSize(width, height, octets.size());
  // It doubles its memory where a file or what it unfolds to doesn't fit: interlaced rows don't.
  const std::size_t pixel = stbi_is_16_bit_from_memory(data, size) ? 8 : 4;
  // 1000 by 1000 pixels of 8 bits a channel give 8,000,000 octets, of 16 bits twice that. With
  // pixel as std::size_t, the product isn't computed in int.
  const std::size_t unfolded = 2 * pixel * width * height;
  mostAtOnce = kSpare + std::max(unfolded, 2 * octets.size());
  const MemoryTurn turn(2 * unfolded);

  // Declared outside the branch because the pixels belong to it and are copied further down; the
  // same holds for other.
  GifReader gif(octets);
  std::unique_ptr<stbi_uc, void (*)(void*)> other(nullptr, stbi_image_free);
  const stbi_uc* read = nullptr;
  if (octets.starts_with("GIF")) {
    read = gif.Read();
  } else {
    other.reset(stbi_load_from_memory(data, size, &width, &height, &channels, 4));
    read = other.get();
  }
  // Must come before read is used: a GIF cut off when the time ran out may still yield pixels.
  Allowance::Check();
  if (!read) Refuse("The picture is broken");

  Picture picture{width, height, std::vector<Color32>(std::size_t(width) * height)};
  const std::size_t row = std::size_t(width) * 4;
  for (int y = 0; y < height; ++y) {
    // stb puts the top row first, a Picture the bottom one: of 3 rows, row 0 goes to 2.
    std::memcpy(&picture.pixels[std::size_t(height - 1 - y) * width], read + y * row, row);
  }
  return picture;
}

std::string WritePng(const Picture& picture) {
  std::string octets;
  const auto add = [](void* into, void* data, int size) {
    static_cast<std::string*>(into)->append(static_cast<const char*>(data), size);
  };
  const int row = picture.width * 4;
  // Starts at the last row stored, the top one, and walks back by a negative stride, so no flipped
  // copy is needed. The picture must have at least one row.
  const auto* top = picture.pixels.data() + std::size_t(picture.height - 1) * picture.width;
  stbi_write_png_to_func(add, &octets, picture.width, picture.height, 4, top, -row);
  return octets;
}

Picture Resized(const Picture& picture, int width, int height) {
  Picture resized{width, height, std::vector<Color32>(std::size_t(width) * height)};
  // Each new pixel is the mean of those it covers, or of the nearest one.
  const auto covered = [](int at, int size, int of) {
    const int from = static_cast<int>(std::int64_t{at} * of / size);
    const int to = static_cast<int>(std::int64_t{at + 1} * of / size);
    return std::pair(from, std::max(to, from + 1));
  };
  for (int y = 0; y < height; ++y) {
    const auto [bottom, top] = covered(y, height, picture.height);
    for (int x = 0; x < width; ++x) {
      const auto [left, right] = covered(x, width, picture.width);
      std::uint64_t r = 0, g = 0, b = 0, a = 0;
      for (int row = bottom; row < top; ++row) {
        for (int column = left; column < right; ++column) {
          const Color32& pixel = picture.pixels[std::size_t(row) * picture.width + column];
          r += pixel.r, g += pixel.g, b += pixel.b, a += pixel.a;
        }
      }
      const auto count = static_cast<std::uint64_t>(top - bottom) * (right - left);
      const auto mean = [&](std::uint64_t sum) {
        // Adding half the count rounds to the nearest: a sum of 7 over 4 pixels gives 2, not 1.
        return static_cast<std::uint8_t>((sum + count / 2) / count);
      };
      resized.pixels[std::size_t(y) * width + x] = {mean(r), mean(g), mean(b), mean(a)};
    }
  }
  return resized;
}

}  // namespace engine
