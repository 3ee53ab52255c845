#pragma once
#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <vector>

#include "engine/media/Sound.h"

namespace zevrin::voice::rtc {

/// Two seconds that are shaped like a sentence: syllables of different length, pitch and loudness,
/// and a pause at the end.
inline engine::Sound Sentence(int rate = 48000) {
  constexpr std::array kPitches{140, 190, 120, 230, 165, 110};
  engine::Sound sound{std::vector<float>(2 * rate), 1, rate};
  std::size_t at = 0;
  for (std::size_t i = 0; i < kPitches.size(); ++i) {
    const std::size_t length = rate * (18 + 5 * (i % 3)) / 100;
    double phase = 0;
    for (std::size_t n = 0; n < length; ++n, ++at) {
      const double share = static_cast<double>(n) / length;
      phase += 2 * std::numbers::pi * kPitches[i] * (1 + 0.2 * share) / rate;
      double sample = 0;
      for (int overtone = 1; overtone <= 5; ++overtone) {
        sample += std::sin(phase * overtone) / (overtone + (i + overtone) % 3);
      }
      sound.samples[at] = static_cast<float>(0.25 * sample * std::sin(std::numbers::pi * share));
    }
    at += rate / 25;
  }
  return sound;
}

struct Likeness {
  double correlation;  // 1: the same
  std::size_t shift;   // how much later it is heard
};

/// Finds where in a recording something is said.
inline Likeness Find(std::span<const float> said, std::span<const float> heard) {
  constexpr std::size_t kStep = 8;  // voices are slow enough for every eighth sample
  Likeness best{0, 0};
  for (std::size_t shift = 0; shift + said.size() <= heard.size(); shift += kStep) {
    double both = 0, one = 1e-9, other = 1e-9;
    for (std::size_t i = 0; i < said.size(); i += kStep) {
      both += said[i] * heard[i + shift];
      one += said[i] * said[i];
      other += heard[i + shift] * heard[i + shift];
    }
    const double correlation = both / std::sqrt(one * other);
    if (correlation > best.correlation) best = {correlation, shift};
  }
  return best;
}

}  // namespace zevrin::voice::rtc
