#pragma once
#include <atomic>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <memory>
#include <optional>
#include <vector>

#include "engine/media/Turning.h"

namespace engine {

/// Reads a film from a file, piece by piece. For one thread at a time; size and length are for all.
class Film {
 public:
  static constexpr int kSoundRate = 48000;  // two channels

  /// Throws std::runtime_error when it is none.
  explicit Film(const std::filesystem::path& file);
  ~Film();

  int Width() const { return turning_.swapsSides ? height_ : width_; }
  int Height() const { return turning_.swapsSides ? width_ : height_; }
  double Seconds() const { return seconds_; }  // 0 if the file doesn't say
  /// Of the largest picture so far: that may be larger than the film is said to be.
  std::int64_t MostPixels() const { return mostPixels_; }

  /// Something to be seen or heard from a time on.
  struct Piece {
    double time = 0;
    Picture picture;  // empty for sound
    std::vector<float> sound;
  };
  /// The next one; none at the end. Pictures come in order, and so does sound. Never reads on for
  /// long: a piece is empty when nothing has come of what was read. Throws std::runtime_error when
  /// that takes too long.
  std::optional<Piece> Next();

  /// Goes on from a time, or from shortly before.
  void Seek(double seconds);

 private:
  struct Decoder;
  struct State;

  bool ReadOn();
  void ReadPacket();
  void AddPicture();
  void AddJpeg();
  void AddSound();

  std::unique_ptr<State> state_;
  Turning turning_;
  int width_ = 0;  // of its pictures as they are stored
  int height_ = 0;
  double seconds_ = 0;
  std::atomic<std::int64_t> mostPixels_ = 0;
  std::deque<Piece> ready_;
};

}  // namespace engine
