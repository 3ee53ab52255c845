/*
 * Converts between FFmpeg's rows, which run from the top, and those of Picture, which run from the
 * bottom, scaling on the way. Read() and Write() share one scaler and one RGBA frame, both reused
 * while sizes and formats stay the same.
 */
#include "engine/media/Ffmpeg.h"

#include <cstddef>
#include <cstring>
#include <new>

namespace engine {

AVFrame& PictureConverter::Rows(int width, int height) {
  // The frame is reused with its old content, which callers overwrite. A call with another size
  // frees it, so no reference may be kept across calls.
  if (rows_ && rows_->width == width && rows_->height == height) return *rows_;
  rows_.reset(av_frame_alloc());
  rows_->format = AV_PIX_FMT_RGBA;
  rows_->width = width;
  rows_->height = height;
  if (av_frame_get_buffer(rows_.get(), 0) < 0) throw std::bad_alloc();
  return *rows_;
}

Picture PictureConverter::Read(const Raw& raw, int width, int height, const Turning& turning) {
  // The library either returns the old context or frees it, so ownership is given up first; else
  // it would be freed twice.
  scaler_.reset(sws_getCachedContext(scaler_.release(), raw.width, raw.height, raw.format, width,
                                     height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr,
                                     nullptr));
  if (!scaler_) return {};
  const AVFrame& rows = Rows(width, height);
  sws_scale(scaler_.get(), raw.planes, raw.rowSizes, 0, raw.height, rows.data, rows.linesize);
  if (turning != Turning()) {
    // Row sizes are in octets and may include padding: 448 octets are a stride of 112 pixels, even
    // if the width is 100.
    const auto* pixels = reinterpret_cast<const Color32*>(rows.data[0]);
    return Turned(pixels, rows.linesize[0] / 4, width, height, turning);
  }
  Picture picture{width, height, std::vector<Color32>(std::size_t(width) * height)};
  // Of three rows, 0, 1 and 2 go to 2, 1 and 0. They are copied singly to leave out the padding.
  for (int y = 0; y < height; ++y) {
    std::memcpy(&picture.pixels[std::size_t(height - 1 - y) * width],
                rows.data[0] + std::ptrdiff_t(y) * rows.linesize[0], std::size_t(width) * 4);
  }
  return picture;
}

bool PictureConverter::Write(const Picture& picture, AVFrame& frame) {
  scaler_.reset(sws_getCachedContext(
      scaler_.release(), picture.width, picture.height, AV_PIX_FMT_RGBA, frame.width, frame.height,
      static_cast<AVPixelFormat>(frame.format), SWS_BILINEAR, nullptr, nullptr, nullptr));
  if (!scaler_) return false;
  const AVFrame& rows = Rows(picture.width, picture.height);
  for (int y = 0; y < picture.height; ++y) {
    std::memcpy(rows.data[0] + std::ptrdiff_t(y) * rows.linesize[0],
                &picture.pixels[std::size_t(picture.height - 1 - y) * picture.width],
                std::size_t(picture.width) * 4);
  }
  sws_scale(scaler_.get(), rows.data, rows.linesize, 0, picture.height, frame.data, frame.linesize);
  return true;
}

}  // namespace engine
