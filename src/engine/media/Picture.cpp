#include "engine/media/Picture.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <stdexcept>

#include "engine/media/Ffmpeg.h"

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

[[noreturn]] void RefuseSize() {
  throw std::runtime_error("The picture is too large");
}

bool IsTooLarge(int width, int height) {
  return width > kLongestSide || height > kLongestSide;
}

/// Whether a file can hold such a picture. What is missing would be filled with one colour, at the
/// cost of a whole picture. PNG packs best, a row of black dots 8 x 1032 to the octet; a small
/// picture may be mostly empty.
bool IsHollow(int width, int height, std::size_t octets) {
  constexpr std::size_t kMostInAnOctet = 10'000, kSmall = 1 << 20;
  const std::size_t pixels = std::size_t(width) * height;
  return pixels > kSmall && pixels / kMostInAnOctet > octets;
}

// Not by stb, which believes code tables that are longer than its own.
Picture ReadJpeg(std::string_view octets) {
  av_log_set_level(AV_LOG_QUIET);  // what fails is told by exceptions
  const AVCodec* codec = avcodec_find_decoder(AV_CODEC_ID_MJPEG);
  const Owned<AVCodecContext, avcodec_free_context> context(avcodec_alloc_context3(codec));
  context->thread_count = 1;
  context->opaque = &octets;
  context->get_buffer2 = [](AVCodecContext* to, AVFrame* frame, int flags) {
    const auto& file = *static_cast<std::string_view*>(to->opaque);
    const bool isRefused =
        IsTooLarge(to->width, to->height) || IsHollow(to->width, to->height, file.size());
    if (isRefused) return AVERROR(ENOMEM);
    return avcodec_default_get_buffer2(to, frame, flags);
  };
  const Owned<AVPacket, av_packet_free> packet(av_packet_alloc());
  const Owned<AVFrame, av_frame_free> frame(av_frame_alloc());
  if (!codec || avcodec_open2(context.get(), codec, nullptr) < 0 ||
      av_new_packet(packet.get(), static_cast<int>(octets.size())) < 0) {
    throw std::runtime_error("The system reads no JPEG pictures");
  }
  std::memcpy(packet->data, octets.data(), octets.size());
  const bool isRead = avcodec_send_packet(context.get(), packet.get()) >= 0 &&
                      avcodec_receive_frame(context.get(), frame.get()) >= 0;
  if (!isRead && IsTooLarge(context->width, context->height)) RefuseSize();
  Picture picture;
  if (isRead) picture = PictureConverter().Read(PictureConverter::RawOf(*frame));
  if (picture.pixels.empty()) throw std::runtime_error("The picture is broken");
  return picture;
}

/// It doesn't always say what it misses.
[[noreturn]] void Refuse(const std::string& what) {
  const char* reason = stbi_failure_reason();
  throw std::runtime_error(reason ? what + ": " + reason : what);
}

}  // namespace

Picture ReadPicture(std::string_view octets) {
  if (octets.starts_with("\xff\xd8")) return ReadJpeg(octets.substr(0, 1 << 30));
  const auto* data = reinterpret_cast<const stbi_uc*>(octets.data());
  const int size = static_cast<int>(std::min<std::size_t>(octets.size(), 1 << 30));
  int width = 0, height = 0, channels = 0;
  if (!stbi_info_from_memory(data, size, &width, &height, &channels)) {
    Refuse("This is no picture");
  }
  if (IsTooLarge(width, height)) RefuseSize();
  if (width <= 0 || height <= 0 || IsHollow(width, height, octets.size())) {
    throw std::runtime_error("The picture is broken");
  }
  const std::unique_ptr<stbi_uc, void (*)(void*)> read(
      stbi_load_from_memory(data, size, &width, &height, &channels, 4), stbi_image_free);
  if (!read) Refuse("The picture is broken");

  Picture picture{width, height, std::vector<Color32>(std::size_t(width) * height)};
  const std::size_t row = std::size_t(width) * 4;
  for (int y = 0; y < height; ++y) {
    std::memcpy(&picture.pixels[std::size_t(height - 1 - y) * width], read.get() + y * row, row);
  }
  return picture;
}

std::string WritePng(const Picture& picture) {
  std::string octets;
  const auto add = [](void* into, void* data, int size) {
    static_cast<std::string*>(into)->append(static_cast<const char*>(data), size);
  };
  const int row = picture.width * 4;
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
        return static_cast<std::uint8_t>((sum + count / 2) / count);
      };
      resized.pixels[std::size_t(y) * width + x] = {mean(r), mean(g), mean(b), mean(a)};
    }
  }
  return resized;
}

}  // namespace engine
