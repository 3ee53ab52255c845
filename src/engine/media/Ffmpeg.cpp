#include "engine/media/Ffmpeg.h"

#include <cstddef>

namespace engine {

Picture PictureConverter::Read(const Raw& raw, int width, int height) {
  scaler_.reset(sws_getCachedContext(scaler_.release(), raw.width, raw.height, raw.format, width,
                                     height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr,
                                     nullptr));
  if (!scaler_) return {};
  Picture picture{width, height, std::vector<Color32>(std::size_t(width) * height)};
  const int row = width * 4;
  auto* bottom = reinterpret_cast<std::uint8_t*>(picture.pixels.data());
  std::uint8_t* const top[4] = {bottom + std::ptrdiff_t(height - 1) * row};
  const int steps[4] = {-row};
  sws_scale(scaler_.get(), raw.planes, raw.rowSizes, 0, raw.height, top, steps);
  return picture;
}

bool PictureConverter::Write(const Picture& picture, AVFrame& frame) {
  scaler_.reset(sws_getCachedContext(
      scaler_.release(), picture.width, picture.height, AV_PIX_FMT_RGBA, frame.width, frame.height,
      static_cast<AVPixelFormat>(frame.format), SWS_BILINEAR, nullptr, nullptr, nullptr));
  if (!scaler_) return false;
  const int row = picture.width * 4;
  const auto* bottom = reinterpret_cast<const std::uint8_t*>(picture.pixels.data());
  const std::uint8_t* const top[4] = {bottom + std::ptrdiff_t(picture.height - 1) * row};
  const int steps[4] = {-row};
  sws_scale(scaler_.get(), top, steps, 0, picture.height, frame.data, frame.linesize);
  return true;
}

}  // namespace engine
