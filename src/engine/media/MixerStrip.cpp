/*
 * Mixes a clip, sounds played once and a stream into stereo samples and adds them to what is
 * heard. The controlling calls change state under mutex_; Mix renders into scratch_, lets the
 * filters change that, then adds it with the volume. Mix takes filtering_ first and mutex_ within
 * it, but doesn't hold mutex_ while filters run, so a filter may call Play or Stream. scratch_ is
 * still read after filtering_ is released, so one thread at a time may mix.
 */
#include "engine/media/MixerStrip.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/core/Guard.h"
#include "engine/math/Scalar.h"
#include "engine/media/PcmEncoder.h"

namespace engine {
namespace {

constexpr int kStreamSeconds = 10;  // more than that can't wait: the oldest is dropped
constexpr int kHighestRate = 384000;

}  // namespace

void MixerStrip::Set(const Settings& settings) {
  const std::lock_guard lock(mutex_);
  settings_ = settings;
}

void MixerStrip::Play(std::shared_ptr<const Sound> clip, double seconds) {
  const std::lock_guard lock(mutex_);
  // Reads the rate before the clip is moved from. Positions count moments: 1.5 seconds at 48000
  // are 72000.
  const double at = std::max(seconds, 0.0) * clip->rate;
  clip_ = Playing{std::move(clip), at, 1};
  paused_ = false;
}

void MixerStrip::PlayOnce(std::shared_ptr<const Sound> sound, float volume) {
  const std::lock_guard lock(mutex_);
  once_.push_back({std::move(sound), 0, volume});
}

void MixerStrip::Stop() {
  const std::lock_guard lock(mutex_);
  clip_.reset();
  once_.clear();
  paused_ = false;
}

void MixerStrip::SetPaused(bool paused) {
  const std::lock_guard lock(mutex_);
  paused_ = paused;
}

bool MixerStrip::IsPlaying() const {
  const std::lock_guard lock(mutex_);
  return clip_ && !paused_;
}

double MixerStrip::Seconds() const {
  const std::lock_guard lock(mutex_);
  return clip_ ? clip_->at / clip_->sound->rate : 0;
}

void MixerStrip::SetSeconds(double seconds) {
  const std::lock_guard lock(mutex_);
  if (clip_) clip_->at = std::max(seconds, 0.0) * clip_->sound->rate;
}

// A stream that still holds moments keeps its rate, and new samples are converted to it; an empty
// one is made anew when the rate differs. At 48000 the buffer takes 480000 moments.
void MixerStrip::Stream(std::span<const float> samples, int rate, int channels) {
  if (rate <= 0 || rate > kHighestRate) throw std::invalid_argument("No sound has such a rate");
  const std::lock_guard lock(mutex_);
  if (!stream_ || (stream_->moments.Size() == 0 && stream_->rate != rate)) {
    stream_ = Streaming{RingBuffer<Vector2>(static_cast<std::size_t>(rate) * kStreamSeconds), rate};
  }
  const auto resampled = PcmEncoder::Resample(samples, rate, stream_->rate, channels);
  for (std::size_t i = 0; i + channels <= resampled.size(); i += channels) {
    // One channel goes to both sides; of more than two, the first two are kept.
    stream_->moments.Put({resampled[i], resampled[i + (channels > 1)]});
  }
}

void MixerStrip::ClearStream() {
  const std::lock_guard lock(mutex_);
  stream_.reset();
}

double MixerStrip::StreamedSeconds() const {
  const std::lock_guard lock(mutex_);
  return stream_ ? static_cast<double>(stream_->moments.Size()) / stream_->rate : 0;
}

int MixerStrip::AddFilter(Filter filter) {
  const std::lock_guard lock(filtering_);
  filters_.push_back({++lastFilter_, std::move(filter)});
  return lastFilter_;
}

void MixerStrip::RemoveFilter(int filter) {
  const std::lock_guard lock(filtering_);
  std::erase_if(filters_, [&](const auto& each) { return each.first == filter; });
}

void MixerStrip::Mix(std::span<float> heard, int outputRate) {
  std::unique_lock filtering(filtering_);
  if (filters_.empty() && !HasSound()) {
    // The next sound then starts at its set volume instead of gliding from an old one.
    sounding_ = false;
    return;
  }
  scratch_.assign(heard.size(), 0);
  Render(scratch_, outputRate);
  for (const auto& [id, filter] : filters_) {
    Guarded("An audio filter failed", nullptr, [&] { filter(scratch_, 2); });
  }
  filtering.unlock();

  const std::lock_guard lock(mutex_);
  const float left = settings_.volume * settings_.left;
  const float right = settings_.volume * settings_.right;
  if (!std::exchange(sounding_, true)) {
    leftNow_ = left;
    rightNow_ = right;
  }
  const float step = 2.f / static_cast<float>(heard.size());
  for (std::size_t i = 0; i < heard.size(); i += 2) {
    // With 512 moments the shares run from 1/512 to 1, so a stretch ends at the new volume and the
    // next goes on from there without a jump.
    const float share = static_cast<float>(i / 2 + 1) * step;
    heard[i] += scratch_[i] * LerpUnclamped(leftNow_, left, share);
    heard[i + 1] += scratch_[i + 1] * LerpUnclamped(rightNow_, right, share);
  }
  leftNow_ = left;
  rightNow_ = right;
}

bool MixerStrip::HasSound() const {
  const std::lock_guard lock(mutex_);
  return !paused_ && (clip_ || !once_.empty() || (stream_ && stream_->moments.Size() > 0));
}

void MixerStrip::Render(std::span<float> into, int outputRate) {
  const std::lock_guard lock(mutex_);
  // A pause may have come since HasSound was asked; the filters then get silence.
  if (paused_) return;
  // Seconds of sound for each moment of output; Add multiplies this by the sound's rate. At pitch
  // 1, going from 44100 to 48000 steps 0.91875 moments.
  const double speed = static_cast<double>(settings_.pitch) / outputRate;
  if (clip_ && !Add(*clip_, settings_.loop, speed, into)) clip_.reset();
  std::erase_if(once_, [&](Playing& playing) { return !Add(playing, false, speed, into); });
  if (stream_) AddStream(into, outputRate);
}

// Answers whether there is more to come.
bool MixerStrip::Add(Playing& playing, bool loop, double speed, std::span<float> into) {
  const Sound& sound = *playing.sound;
  const std::size_t moments = sound.Moments();
  const double step = speed * sound.rate;
  const std::size_t right = sound.channels > 1 ? 1 : 0;
  for (std::size_t i = 0; i < into.size(); i += 2) {
    if (playing.at >= static_cast<double>(moments) || playing.at < 0) {
      // An empty sound ends here even in a loop, before anything divides by its length or reads
      // from it.
      if (!loop || moments == 0) return false;
      // Wraps at both ends: with 100 moments, 250.5 becomes 50.5 and, at a negative pitch, -3
      // becomes 97.
      playing.at -=
          std::floor(playing.at / static_cast<double>(moments)) * static_cast<double>(moments);
    }
    // Wrapping a tiny negative position can round to the length itself, one past the last moment.
    const auto moment = std::min(static_cast<std::size_t>(playing.at), moments - 1);
    // In a loop the last moment blends into the first, otherwise into itself.
    const std::size_t next = moment + 1 < moments ? moment + 1 : loop ? 0 : moment;
    const auto share = static_cast<float>(playing.at - static_cast<double>(moment));
    const float* a = &sound.samples[moment * sound.channels];
    const float* b = &sound.samples[next * sound.channels];
    into[i] += LerpUnclamped(a[0], b[0], share) * playing.volume;
    into[i + 1] += LerpUnclamped(a[right], b[right], share) * playing.volume;
    playing.at += step;
  }
  return loop || playing.at < static_cast<double>(moments);
}

// Between steps, at is the way from the oldest moment to the next, below 1, and carries over to
// the next stretch. From 24000 to 48000 a step is 0.5, so one moment is dropped for every two put
// out. The pitch has no part in this.
void MixerStrip::AddStream(std::span<float> into, int outputRate) {
  auto& [moments, rate, at] = *stream_;
  const double step = static_cast<double>(rate) / outputRate;
  for (std::size_t i = 0; i < into.size() && moments.Size() > 0; i += 2) {
    const Vector2 next = moments[moments.Size() > 1 ? 1 : 0];
    const Vector2 moment = LerpUnclamped(moments[0], next, static_cast<float>(at));
    into[i] += moment.x;
    into[i + 1] += moment.y;
    at += step;
    moments.Drop(static_cast<std::size_t>(at));
    at -= std::floor(at);
  }
}

}  // namespace engine
