#pragma once
#include <memory>
#include <span>

#include "engine/media/Sound.h"
#include "engine/scene/Asset.h"

namespace engine {

/// A sound that scenes share: from a file ("@sounds/bell"), or made by code.
class AudioClip : public Asset {
 public:
  static AudioClip& Make(std::string name, Sound sound);

  std::size_t Octets() const override { return sound_->samples.size() * sizeof(float); }

  int Channels() const { return sound_->channels; }
  int SampleRate() const { return sound_->rate; }
  std::size_t Moments() const { return sound_->Moments(); }
  float Length() const { return static_cast<float>(sound_->Seconds()); }

  /// Samples from a moment on. Past the end they go on from the start, both in reading and writing.
  std::vector<float> Read(std::size_t moment, std::size_t moments) const;
  void Write(std::size_t moment, std::span<const float> samples);

  /// Stays as it is now, whatever is written later.
  std::shared_ptr<const Sound> Data() const { return sound_; }

 private:
  std::shared_ptr<Sound> sound_ = std::make_shared<Sound>();
};

}  // namespace engine
