#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/media/RingBuffer.h"
#include "engine/media/Sound.h"

namespace engine {

/// What one source sends to the mixer: its clip, sounds that are played once, and a stream. The
/// main thread tells it what to play; the thread that mixes takes the samples.
class MixerStrip {
 public:
  /// Samples of a stretch of time, left and right in turn. May change them.
  using Filter = std::function<void(std::span<float> samples, int channels)>;

  struct Settings {
    float volume = 1;
    float left = 1;  // how much of it is heard on each side
    float right = 1;
    float pitch = 1;
    bool loop = false;
  };
  void Set(const Settings& settings);

  void Play(std::shared_ptr<const Sound> clip, double seconds);
  void PlayOnce(std::shared_ptr<const Sound> sound, float volume);
  void Stop();
  void SetPaused(bool paused);

  bool IsPlaying() const;  // its clip
  double Seconds() const;  // of the clip
  void SetSeconds(double seconds);

  /// Adds to the stream: one channel or two.
  void Stream(std::span<const float> samples, int rate, int channels = 1);
  void ClearStream();
  double StreamedSeconds() const;  // still to come

  /// Filters hear everything, silence too, in order of adding and before the volume. Removing one
  /// waits for its running call; so the caller holds no lock that the filter takes.
  int AddFilter(Filter filter);
  void RemoveFilter(int filter);

  /// Adds a stretch to what is heard, at the output's rate.
  void Mix(std::span<float> heard, int outputRate);

 private:
  struct Playing {
    std::shared_ptr<const Sound> sound;
    double at = 0;  // in moments
    float volume = 1;
  };
  struct Streaming {
    RingBuffer<Vector2> moments;  // left and right
    int rate;
    double at = 0;
  };

  bool HasSound() const;
  void Render(std::span<float> into, int outputRate);
  static bool Add(Playing& playing, bool loop, double speed, std::span<float> into);
  void AddStream(std::span<float> into, int outputRate);

  mutable std::mutex mutex_;
  Settings settings_;
  // Volumes glide while something is heard, or they would crackle.
  float leftNow_ = 0, rightNow_ = 0;
  bool sounding_ = false;
  std::optional<Playing> clip_;
  std::vector<Playing> once_;
  std::optional<Streaming> stream_;
  bool paused_ = false;

  std::mutex filtering_;
  std::vector<std::pair<int, Filter>> filters_;
  int lastFilter_ = 0;

  std::vector<float> scratch_;
};

}  // namespace engine
