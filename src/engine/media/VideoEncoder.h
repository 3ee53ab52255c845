#pragma once
#include <memory>
#include <string>

#include "engine/media/Picture.h"

namespace engine {

/// How large and how often pictures are sent.
struct VideoForm {
  int width = 640;  // pictures keep their shape and are made to fit
  int height = 360;
  int picturesPerSecond = 15;
  int bitsPerSecond = 0;  // 0: as many as look good

  friend bool operator==(const VideoForm&, const VideoForm&) = default;
};

/// Packs live pictures for the way to others, as VP8. For one thread at a time.
class VideoEncoder {
 public:
  explicit VideoEncoder(const VideoForm& form);
  ~VideoEncoder();

  /// A whole picture can be read without those before it; others tell what has changed. Throws
  /// std::runtime_error.
  std::string Encode(const Picture& picture, bool whole);

 private:
  struct State;
  void Open(int width, int height);

  VideoForm form_;
  std::unique_ptr<State> state_;
};

}  // namespace engine
