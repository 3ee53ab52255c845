/*
 * Converts samples between floats and 16-bit octets, and from one rate to another. The methods
 * share no state, so a sound converted in pieces isn't blended across their edges.
 */
#include "engine/media/PcmEncoder.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <stdexcept>

#include "engine/math/Scalar.h"

namespace engine {

constexpr float kScale = 32768;

std::vector<float> PcmEncoder::Decode(std::string_view octets) {
  std::vector<float> samples(octets.size() / 2);
  for (std::size_t i = 0; i < samples.size(); ++i) {
    const auto low = static_cast<std::uint8_t>(octets[2 * i]);
    const auto high = static_cast<std::uint8_t>(octets[2 * i + 1]);
    // The octets go through unsigned types first, since a signed char would spread its sign over
    // the other half. 00 80 gives -32768 and so -1; ff 7f gives 32767, just below 1.
    samples[i] = static_cast<float>(static_cast<std::int16_t>(low | high << 8)) / kScale;
  }
  return samples;
}

std::string PcmEncoder::Encode(std::span<const float> samples) {
  std::string octets;
  octets.reserve(samples.size() * 2);
  for (const float sample : samples) {
    // A sample of 1 scales to 32768, which 16 bits can't hold, so it becomes 32767.
    const int value = std::clamp(ToInteger<int>(sample * kScale), -32768, 32767);
    octets.push_back(static_cast<char>(value));
    octets.push_back(static_cast<char>(value >> 8));
  }
  return octets;
}

std::vector<float> PcmEncoder::Resample(std::span<const float> samples, int fromRate, int toRate,
                                        int channels) {
  if (fromRate <= 0 || toRate <= 0 || channels <= 0) {
    throw std::invalid_argument("A sound needs a rate and channels");
  }
  if (fromRate == toRate) return {samples.begin(), samples.end()};
  const std::size_t frames = samples.size() / channels;
  const auto wanted =
      static_cast<std::size_t>(Round(static_cast<double>(frames) * toRate / fromRate));
  std::vector<float> resampled(frames == 0 ? 0 : wanted * channels);
  for (std::size_t i = 0; i < resampled.size(); ++i) {
    const double at = static_cast<double>(i / channels) * fromRate / toRate;
    // Doubling the rate of 3 frames gives 6, at 0, 0.5 and so on to 2.5; the last has no later
    // neighbour and repeats frame 2. Without frames the loop doesn't run, so frames - 1 can't
    // wrap.
    const std::size_t before = std::min(static_cast<std::size_t>(at), frames - 1);
    const std::size_t after = std::min(before + 1, frames - 1);
    const std::size_t channel = i % channels;
    resampled[i] =
        LerpUnclamped(samples[before * channels + channel], samples[after * channels + channel],
                      static_cast<float>(at - std::floor(at)));
  }
  return resampled;
}

}  // namespace engine
