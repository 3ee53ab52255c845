#include "engine/media/Jpeg.h"

#include <algorithm>
#include <array>
#include <csetjmp>
#include <cstdio>
#include <stdexcept>
#include <string>

#include <jpeglib.h>

#include "engine/loop/Allowance.h"

namespace engine {
namespace {

/// The library, which comes back from an error by a leap. So what a step makes must need no end.
class JpegReader {
 public:
  JpegReader() {
    jpeg_.err = jpeg_std_error(&errors_);
    jpeg_.client_data = this;
    errors_.error_exit = [](j_common_ptr jpeg) {
      std::longjmp(static_cast<JpegReader*>(jpeg->client_data)->back_, 1);
    };
    errors_.output_message = [](j_common_ptr) {};
    progress_.progress_monitor = [](j_common_ptr jpeg) {
      auto& self = *static_cast<JpegReader*>(jpeg->client_data);
      const bool mayGoOn = self.jpeg_.input_scan_number <= self.MostScans() && Allowance::Lasts();
      if (!mayGoOn) std::longjmp(self.back_, 1);
    };
    Do([&] { jpeg_create_decompress(&jpeg_); });
    jpeg_.progress = &progress_;
  }
  ~JpegReader() { jpeg_destroy_decompress(&jpeg_); }
  JpegReader(const JpegReader&) = delete;
  JpegReader& operator=(const JpegReader&) = delete;

  template <class Step>
  void Do(Step step) {
    if (setjmp(back_) == 0) return step();
    Allowance::Check();
    if (jpeg_.input_scan_number > MostScans()) {
      throw std::runtime_error("The picture has more than " + std::to_string(MostScans()) +
                               " scans");
    }
    std::array<char, JMSG_LENGTH_MAX> reason{};
    errors_.format_message(reinterpret_cast<j_common_ptr>(&jpeg_), reason.data());
    throw std::runtime_error(std::string("The picture is broken: ") + reason.data());
  }

  jpeg_decompress_struct& operator*() { return jpeg_; }
  jpeg_decompress_struct* operator->() { return &jpeg_; }

 private:
  /// Each goes over the whole picture. Usual are ten; the largest pictures may have 32.
  int MostScans() const {
    constexpr std::int64_t kMost = 200, kMostPixels = std::int64_t{1} << 31;
    const std::int64_t pixels = std::int64_t{jpeg_.image_width} * jpeg_.image_height;
    return static_cast<int>(std::min(kMost, kMostPixels / std::max<std::int64_t>(pixels, 1)));
  }

  jpeg_decompress_struct jpeg_{};
  jpeg_error_mgr errors_{};
  jpeg_progress_mgr progress_{};
  std::jmp_buf back_;
};

/// Of printers' colours, which programs store the other way round: more is less ink.
void MakeRgb(Color32& pixel) {
  const auto onBlack = [&](int paper) {
    return static_cast<std::uint8_t>((paper * pixel.a + 127) / 255);
  };
  pixel = {onBlack(pixel.r), onBlack(pixel.g), onBlack(pixel.b), 255};
}

/// Some programs write films' pictures with a range that leaves room on both sides, and say so.
bool HasNarrowRange(std::string_view octets) {
  constexpr std::size_t kHead = 1000;
  return octets.substr(0, kHead).find("CS=ITU601") != octets.npos;
}

void Widen(Color32& pixel) {
  constexpr int kBlack = 16, kWhite = 235;
  const auto widen = [](int value) {
    return static_cast<std::uint8_t>(
        std::clamp((value - kBlack) * 255 / (kWhite - kBlack), 0, 255));
  };
  pixel = {widen(pixel.r), widen(pixel.g), widen(pixel.b), pixel.a};
}

}  // namespace

void CheckSize(int width, int height, std::size_t octets) {
  if (width > kLongestSide || height > kLongestSide) {
    throw std::runtime_error("The picture is too large");
  }
  // PNG packs best, a row of black dots 8 x 1032 to the octet; a small picture may be mostly empty.
  constexpr std::size_t kMostInAnOctet = 10'000, kSmall = 1 << 20;
  const std::size_t pixels = std::size_t(std::max(width, 0)) * std::max(height, 0);
  const bool isHollow = pixels > kSmall && pixels / kMostInAnOctet > octets;
  if (pixels == 0 || isHollow) throw std::runtime_error("The picture is broken");
}

Picture ReadJpeg(std::string_view& octets) {
  JpegReader reader;
  reader.Do([&] {
    jpeg_mem_src(&*reader, reinterpret_cast<const unsigned char*>(octets.data()), octets.size());
    jpeg_read_header(&*reader, TRUE);
  });
  const auto width = static_cast<int>(reader->image_width);
  const auto height = static_cast<int>(reader->image_height);
  CheckSize(width, height, octets.size());
  // A picture that comes in several scans is kept whole beside the result, in 16 bits a channel.
  const std::size_t pixels = std::size_t(width) * height;
  const std::size_t kept = jpeg_has_multiple_scans(&*reader) ? 2 * reader->num_components : 0;
  const MemoryTurn turn(pixels * (sizeof(Color32) + kept));

  Picture picture{width, height, std::vector<Color32>(pixels)};
  const bool isCmyk = reader->num_components == 4;
  reader->out_color_space = isCmyk ? JCS_CMYK : JCS_EXT_RGBA;
  reader.Do([&] {
    jpeg_start_decompress(&*reader);
    while (reader->output_scanline < reader->output_height) {
      const std::size_t below = height - 1 - reader->output_scanline;
      auto* row = reinterpret_cast<JSAMPROW>(&picture.pixels[below * width]);
      jpeg_read_scanlines(&*reader, &row, 1);
    }
  });
  if (isCmyk) std::ranges::for_each(picture.pixels, MakeRgb);
  if (HasNarrowRange(octets)) std::ranges::for_each(picture.pixels, Widen);
  octets.remove_prefix(octets.size() - std::min(octets.size(), reader->src->bytes_in_buffer));
  return picture;
}

}  // namespace engine
