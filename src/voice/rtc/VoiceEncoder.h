#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct OpusEncoder;

namespace zevrin::voice::rtc {

inline constexpr int kVoiceRate = 48000;  // samples in a second; one channel

struct VoiceQuality {
  int bitsPerSecond = 32'000;
  bool isMusic = false;
};

/// Packs a voice for the way to others, 20 ms in each piece. Silence is left out.
class VoiceEncoder {
 public:
  explicit VoiceEncoder(const VoiceQuality& quality = {});
  void SetQuality(const VoiceQuality& quality);

  struct Piece {
    std::uint32_t number;  // counts silence too
    std::string opus;
  };
  /// Returns the pieces that became full. What is left waits for the next samples. Whoever gets
  /// them can tell whether a person speaks or his program.
  std::vector<Piece> Add(std::span<const float> samples, bool isSpoken = true);
  static bool IsSpoken(const std::string& opus);
  /// Forgets what has been said, or the end of it would be heard with the next word.
  void Interrupt();

 private:
  struct Closer {
    void operator()(OpusEncoder* encoder) const;
  };
  bool IsSilence();

  std::unique_ptr<OpusEncoder, Closer> encoder_;
  std::vector<float> waiting_;
  std::uint32_t number_ = 0;
  int quietPieces_ = 0;
};

}  // namespace zevrin::voice::rtc
