#pragma once
#include <memory>
#include <optional>
#include <string_view>

#include "engine/media/Picture.h"

namespace engine {

/// Reads what a VideoEncoder has packed. For one thread at a time.
class VideoDecoder {
 public:
  /// Larger pictures are refused before memory is taken.
  static constexpr int kMostPixels = 1920 * 1088;

  VideoDecoder();
  ~VideoDecoder();

  /// None when it is broken, or needs one before that is missing.
  std::optional<Picture> Decode(std::string_view octets);

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace engine
