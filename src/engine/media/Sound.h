#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {

/// Recorded sound: samples from -1 to 1, those of one moment together, channel by channel.
struct Sound {
  std::vector<float> samples;
  int channels = 1;
  int rate = 48000;  // moments in a second

  std::size_t Moments() const { return samples.size() / channels; }
  double Seconds() const { return static_cast<double>(Moments()) / rate; }
};

/// No sound from outside takes more samples than this: 25 minutes of music, also at 48 kHz.
inline constexpr std::size_t kMostSamples = 144 << 20;

/// Reads a sound file (WAV, Ogg, MP3, FLAC ...). Throws std::runtime_error when it is none, or too
/// long. May be called from any thread.
Sound ReadSound(std::string_view octets);

/// Writes a WAV file, piece by piece.
class SoundWriter {
 public:
  /// Throws std::runtime_error when the file can't be written.
  SoundWriter(const std::filesystem::path& file, int channels, int rate);
  ~SoundWriter();
  void Add(const float* samples, std::size_t moments);

 private:
  struct Closer {
    void operator()(void* file) const;
  };
  std::unique_ptr<void, Closer> file_;
};

}  // namespace engine
