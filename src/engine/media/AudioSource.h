#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <string>

#include "engine/media/AudioClip.h"
#include "engine/media/MixerStrip.h"
#include "engine/scene/Component.h"

namespace engine {

/// Plays sounds from where its object is. Switched off, it stops.
class AudioSource : public Component {
 public:
  AudioSource();
  ~AudioSource() override;

  Ref<AudioClip> clip;
  bool playOnEnable = false;
  bool loop = false;
  float volume = 1;
  float pitch = 1;  // also the speed

  /// 0: equally loud everywhere; 1: from its direction, and softer with distance: full up to the
  /// nearest, half at twice that, and no softer than at the farthest.
  float spatialBlend = 0;
  float minDistance = 1;
  float maxDistance = 500;

  /// Plays the clip from its start.
  void Play();
  void Pause();
  void Resume();
  void Stop();
  /// Plays a sound once, over whatever else it plays.
  void PlayOneShot(Ref<AudioClip> sound, float volumeScale = 1);

  bool IsPlaying() const;  // its clip
  float Time() const;      // in the clip, in seconds
  void SetTime(float seconds);

  /// Its way through the mixer, for those who play or hear through it.
  const std::shared_ptr<MixerStrip>& Strip() const { return strip_; }

 protected:
  void WhenEnabled() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  MixerStrip::Settings Heard() const;

  std::shared_ptr<MixerStrip> strip_;
};

BOOST_DESCRIBE_STRUCT(AudioSource, (),
                      (clip, playOnEnable, loop, volume, pitch, spatialBlend, minDistance,
                       maxDistance, Play, Pause, Resume, Stop))

/// Hears and may change what a source plays, in stretches of interleaved samples at the output's
/// rate, on the thread that mixes. Goes on while the tap lives; its end waits for a running call.
/// So whoever ends it holds no lock that the call takes.
class AudioTap {
 public:
  AudioTap() = default;
  AudioTap(const AudioSource& source, MixerStrip::Filter hear);
  AudioTap(AudioTap&& other) noexcept = default;
  AudioTap& operator=(AudioTap&& other) noexcept;
  ~AudioTap() { End(); }

 private:
  void End();

  std::shared_ptr<MixerStrip> strip_;
  int filter_ = 0;
};

/// Plays sound that arrives in pieces through the source of its object.
class StreamingAudioSource : public Component {
 public:
  /// Adds 16-bit PCM, little-endian, of one channel. Pieces are played in order.
  void PlayPcm(const std::string& octets, int sampleRate);
  /// Drops what has not been played yet.
  void Clear();
  double BufferedSeconds() const;

 protected:
  void WhenCreated() override;
  void WhenDisabled() override { Clear(); }

 private:
  std::shared_ptr<MixerStrip> strip_;
};

}  // namespace engine
