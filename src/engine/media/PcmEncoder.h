#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Between samples as numbers from -1 to 1 and as they travel: 16 bits each, little-endian, as
/// octets. Channels are interleaved.
class PcmEncoder {
 public:
  /// Half a sample at the end is left out.
  static std::vector<float> Decode(std::string_view octets);

  /// Samples outside the range become the loudest ones.
  static std::string Encode(std::span<const float> samples);

  /// The same sound at another rate, by blending neighbouring samples.
  static std::vector<float> Resample(std::span<const float> samples, int fromRate, int toRate,
                                     int channels = 1);
};

}  // namespace engine
