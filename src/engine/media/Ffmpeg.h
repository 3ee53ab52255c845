#pragma once
#include <memory>
#include <type_traits>

#include "engine/media/Turning.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libswscale/swscale.h>
}

// What the sources that work with films share. For them alone: it brings an outside library along.
namespace engine {

template <auto Free>
struct Freeing {
  template <class T>
  void operator()(T* object) const {
    if constexpr (std::is_invocable_v<decltype(Free), T**>) {
      Free(&object);
    } else {
      Free(object);
    }
  }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, Freeing<Free>>;

/// Makes pictures of what decoders and devices give. For one thread at a time.
class PictureConverter {
 public:
  struct Raw {
    AVPixelFormat format;
    int width;
    int height;
    const std::uint8_t* const* planes;
    const int* rowSizes;
  };
  static Raw RawOf(const AVFrame& frame) {
    return {static_cast<AVPixelFormat>(frame.format), frame.width, frame.height, frame.data,
            frame.linesize};
  }

  /// In the size that is asked for, and then turned. Empty when it can't be converted.
  Picture Read(const Raw& raw, int width, int height, const Turning& turning = {});
  Picture Read(const Raw& raw) { return Read(raw, raw.width, raw.height); }
  /// The other way: into a frame that has its format, size and memory.
  bool Write(const Picture& picture, AVFrame& frame);

 private:
  AVFrame& Rows(int width, int height);

  Owned<SwsContext, sws_freeContext> scaler_;
  // A picture's rows, from the top. There is room behind each: the scaler works on whole blocks of
  // pixels, and reads and writes beyond the end.
  Owned<AVFrame, av_frame_free> rows_;
};

}  // namespace engine
