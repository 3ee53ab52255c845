/*
 * Turns a source's fields into mixer settings and passes its calls on to a strip. AudioOutput
 * holds the strip from WhenEnabled() to WhenDisabled(), while taps and streaming components share
 * it and can keep it beyond the source's life. The settings are worked out anew each frame, so
 * changed fields are heard without a further call.
 */
#include "engine/media/AudioSource.h"

#include <algorithm>
#include <cmath>

#include "engine/media/AudioListener.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/PcmEncoder.h"
#include "engine/scene/SceneObject.h"

namespace engine {

AudioSource::AudioSource() : strip_(std::make_shared<MixerStrip>()) {}
AudioSource::~AudioSource() = default;

void AudioSource::WhenEnabled() {
  // Set before the strip joins the output, which may mix it on another thread at once.
  strip_->Set(Heard());
  AudioOutput::Add(strip_);
  if (playOnEnable) Play();
}

void AudioSource::WhenDisabled() {
  AudioOutput::Remove(*strip_);
  strip_->Stop();
}

void AudioSource::EachFrameLate() {
  strip_->Set(Heard());
}

MixerStrip::Settings AudioSource::Heard() const {
  MixerStrip::Settings heard{.volume = std::max(volume, 0.f), .pitch = pitch, .loop = loop};
  const auto* listener = AudioListener::Current();
  if (!listener) {
    heard.volume = 0;
  } else if (spatialBlend > 0) {
    const Vector3 way = listener->GetTransform().ToLocalDirection(
        GetTransform().Position() - listener->GetTransform().Position());
    // Above zero, so that the division below is defined, and used as the least upper bound too,
    // since std::clamp needs its bounds in order.
    const float nearest = std::max(minDistance, 0.01f);
    const float distance = std::clamp(Length(way), nearest, std::max(maxDistance, nearest));
    // From -1 at the left to 1 at the right. The squares of both gains add up to 2 wherever the
    // sound is: straight ahead both are 1, fully right they are 0 and about 1.41.
    const float side = Normalized(way).x * Clamp01(spatialBlend);
    // With a nearest of 1, a distance of 4 gives 0.25; a blend of 0.5 makes that 0.625.
    heard.volume *= Lerp(1, nearest / distance, spatialBlend);
    heard.left = std::sqrt(1 - side);
    heard.right = std::sqrt(1 + side);
  }
  return heard;
}

void AudioSource::Play() {
  if (!IsActiveAndEnabled() || !clip) return;
  strip_->Set(Heard());
  strip_->Play(clip->Data(), 0);
}
void AudioSource::Pause() {
  strip_->SetPaused(true);
}
void AudioSource::Resume() {
  strip_->SetPaused(false);
}
void AudioSource::Stop() {
  strip_->Stop();
}

void AudioSource::PlayOneShot(Ref<AudioClip> sound, float volumeScale) {
  if (IsActiveAndEnabled() && sound) strip_->PlayOnce(sound->Data(), volumeScale);
}

bool AudioSource::IsPlaying() const {
  return strip_->IsPlaying();
}
float AudioSource::Time() const {
  return static_cast<float>(strip_->Seconds());
}
void AudioSource::SetTime(float seconds) {
  strip_->SetSeconds(seconds);
}

AudioTap::AudioTap(const AudioSource& source, MixerStrip::Filter hear)
    : strip_(source.Strip()), filter_(strip_->AddFilter(std::move(hear))) {}

AudioTap& AudioTap::operator=(AudioTap&& other) noexcept {
  // Takes the old filter off before its strip is forgotten. The moved-from tap is left with a null
  // strip, so its own End() does nothing.
  End();
  strip_ = std::move(other.strip_);
  filter_ = other.filter_;
  return *this;
}

void AudioTap::End() {
  if (strip_) strip_->RemoveFilter(filter_);
  strip_.reset();
}

void StreamingAudioSource::WhenCreated() {
  strip_ = Owner().Need<AudioSource>().Strip();
}
void StreamingAudioSource::PlayPcm(const std::string& octets, int sampleRate) {
  if (IsActiveAndEnabled()) strip_->Stream(PcmEncoder::Decode(octets), sampleRate);
}
void StreamingAudioSource::Clear() {
  if (strip_) strip_->ClearStream();
}
double StreamingAudioSource::BufferedSeconds() const {
  return strip_ ? strip_->StreamedSeconds() : 0;
}

}  // namespace engine
