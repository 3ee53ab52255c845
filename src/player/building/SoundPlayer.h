#pragma once
#include <vector>

#include "engine/media/AudioSource.h"
#include "engine/scene/Types.h"

namespace zevrin::player::building {

/// In seconds.
struct SoundRange {
  float Start = 0, End = 0;
};
BOOST_DESCRIBE_STRUCT(SoundRange, (), (Start, End))

/// Plays a sound where it is, one at a time, from a copy of a source: all of it, or the beginning
/// for as long as the next of some ranges lasts.
class SoundPlayer : public engine::Component {
 public:
  engine::Ref<engine::AudioSource> audioSource;
  bool isPlayFull = false;
  bool isUsePitch = true;  // a random one, unless it plays all
  engine::Vector2 pitchRange{2.5f, 3};
  std::vector<SoundRange> ranges;

  void PlaySound();
  /// Goes on to the next range and is ready for it. What is playing runs out.
  void StopSound();

 private:
  void NextRange();
  void ResetPlaying() { isPlaying_ = false; }

  std::size_t next_ = 0;
  bool isPlaying_ = false;
};
BOOST_DESCRIBE_STRUCT(SoundPlayer, (),
                      (audioSource, isPlayFull, isUsePitch, pitchRange, ranges, PlaySound,
                       StopSound))

}  // namespace zevrin::player::building
