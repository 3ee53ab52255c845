/*
 * Collects sound from senders on any thread and pushes it to a custom track of the voice engine in
 * pieces of 50 ms. SendSamples brings the sound to the track's rate and channels and writes it as
 * 16-bit PCM to a ring buffer; SendPcmAudio only decodes and goes the same way. Full frames are
 * taken out by TakeInto and passed to Push, either by the thread in PushFrames or by EachFrame.
 * The mutex guards the buffer and the state of the sender. Rate, channels and the way of pushing
 * change only inside Restart, between Stop and Start, so that buffer and frames fit each other.
 */
#include "voice/AgoraCustomAudioTrackController.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/media/PcmEncoder.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

using engine::Format, engine::LogError, engine::LogInfo, engine::LogWarning, engine::PcmEncoder;

namespace {

constexpr int PUSH_FREQ_PER_SEC = 20;
constexpr int kSampleSize = 2;
constexpr double kPause = 0.5;  // seconds: more than there is between two pieces of a sentence

// Both the track's format and that of incoming data are checked here, so ConvertChannels never
// divides by zero channels.
bool IsSoundFormat(int sampleRate, int channels) {
  if (sampleRate >= 4'000 && sampleRate <= 384'000 && channels >= 1 && channels <= 8) return true;
  LogWarning(Format("[AgoraCustomAudioTrackController] There is no sound of {0}Hz, {1} channels.",
                    sampleRate, channels));
  return false;
}

/// Two channels become one by their mean; otherwise channels are repeated or left out.
std::vector<float> ConvertChannels(const std::vector<float>& samples, int from, int to) {
  if (from == to) return samples;
  // Samples of an incomplete last moment are left out.
  const std::size_t moments = samples.size() / from;
  std::vector<float> converted(moments * to);
  for (std::size_t i = 0; i < moments; ++i) {
    const float* moment = &samples[i * from];
    for (int channel = 0; channel < to; ++channel) {
      const bool isMean = from == 2 && to == 1;
      // From 1 to 2 the one channel is doubled, from 2 to 4 the order is 0, 1, 0, 1, and from 6 to
      // 2 only channels 0 and 1 remain.
      converted[i * to + channel] = isMean ? (moment[0] + moment[1]) / 2 : moment[channel % from];
    }
  }
  return converted;
}

}  // namespace

void AgoraCustomAudioTrackController::WhenStarted() {
  if (trackId_ == 0) CreateCustomAudioTrack();
}

std::uint32_t AgoraCustomAudioTrackController::CreateCustomAudioTrack() {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (!engine) {
    LogError("[AgoraCustomAudioTrackController] RtcEngine is not assigned.", this);
    return 0;
  }
  if (trackId_ != 0) {
    LogError("[AgoraCustomAudioTrackController] Custom audio track already created.", this);
    return trackId_;
  }
  trackId_ = engine->CreateCustomAudioTrack();
  LogInfo(Format("[AgoraCustomAudioTrackController] Custom audio track created. trackId: {0}",
                 trackId_.load()));
  return trackId_;
}

void AgoraCustomAudioTrackController::DestroyCustomAudioTrack() {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (engine && trackId_ != 0) engine->DestroyCustomAudioTrack(trackId_);
  // Cleared even without an engine; from then on SendSamples drops what it gets.
  trackId_ = 0;
}

void AgoraCustomAudioTrackController::SetAudioParams(int sampleRate, int channels) {
  if (!IsSoundFormat(sampleRate, channels)) return;
  // A restart throws away the sound that waits, so an unchanged format must not cause one.
  if (sampleRate == sampleRate_ && channels == channels_) return;
  Restart([&] {
    sampleRate_ = sampleRate;
    channels_ = channels;
  });
}

void AgoraCustomAudioTrackController::SetPushingInMainThread(bool inMainThread) {
  if (inMainThread == pushingInMainThread_) return;
  Restart([&] { pushingInMainThread_ = inMainThread; });
}

template <class Change>
void AgoraCustomAudioTrackController::Restart(Change change) {
  // Read before Stop clears it. A controller that is switched off stays off and uses the change at
  // its next Start.
  const bool ran = runs_;
  Stop();
  // Needs no lock: the thread has been joined, and without a buffer SendSamples returns before it
  // reads the format.
  change();
  if (ran) Start();
}

void AgoraCustomAudioTrackController::Start() {
  {
    const std::lock_guard lock(mutex_);
    // Room for one second: 48000 Hz * 1 channel * 2 bytes = 96000 bytes. Buffer and runs_ must be
    // set before the thread starts, as PushFrames ends at once when runs_ is false and reads the
    // buffer while it waits.
    waiting_.emplace(sampleRate_ * channels_ * kSampleSize);
    runs_ = true;
  }
  logs_ = debugLog;
  bytesPushed_ = 0;
  if (!pushingInMainThread_) thread_ = std::thread([this] { PushFrames(); });
}

void AgoraCustomAudioTrackController::Stop() {
  {
    const std::lock_guard lock(mutex_);
    // Changed under the mutex, so that the thread can't miss the wake-up between testing its
    // condition and falling asleep.
    runs_ = false;
  }
  written_.notify_all();
  // Joined without the lock, which the thread needs in order to wake up. The buffer goes only
  // afterwards, because the thread's wait condition still reads it.
  if (thread_.joinable()) thread_.join();
  const std::lock_guard lock(mutex_);
  waiting_.reset();
}

bool AgoraCustomAudioTrackController::RegisterAsSender(const engine::Ref<engine::Object>& sender,
                                                       bool isOfSpace) {
  const std::lock_guard lock(mutex_);
  if (isPlayerMuted_ && !isOfSpace) return false;
  // Silence starts as infinite, so the first to ask gets the place. Asking doesn't hold it, sound
  // does: until SendSamples resets sinceHeard_, the next to ask takes over. A sender of the space
  // displaces one of the player even in mid-sentence, but not another of the space.
  if (sinceHeard_ > kPause || (isOfSpace && !isSenderOfSpace_)) {
    sender_ = sender.Id();
    isSenderOfSpace_ = isOfSpace;
  }
  return sender_ == sender.Id();
}

void AgoraCustomAudioTrackController::WatchSender() {
  const auto& owner = AgoraMainBehaviour::instance;
  const std::lock_guard lock(mutex_);
  sinceHeard_ += engine::Clock::UnscaledDelta();
  // Copied here once a frame, so that RegisterAsSender can answer on any thread without touching
  // the scene.
  isPlayerMuted_ = owner && owner->IsAudioRestricted();
}

void AgoraCustomAudioTrackController::SendPcmAudio(const std::string& pcmData, int dataSampleRate,
                                                   int dataChannels) {
  if (pcmData.empty()) return LogWarning("PCM data is empty.");
  SendSamples(PcmEncoder::Decode(pcmData), dataSampleRate, dataChannels);
}

void AgoraCustomAudioTrackController::SendSamples(std::vector<float> samples, int dataSampleRate,
                                                  int dataChannels) {
  if (!IsSoundFormat(dataSampleRate, dataChannels)) return;
  if (samples.empty()) {
    return LogWarning("[AgoraCustomAudioTrackController] Float audio data is empty.");
  }
  const std::lock_guard lock(mutex_);
  if (!waiting_ || trackId_ == 0) return;
  const bool isSilent = std::ranges::all_of(samples, [](float sample) { return sample == 0; });
  // Silence within half a second of the last sound is still written, so short pauses in speech
  // keep their length. It doesn't reset sinceHeard_, so lasting silence gives up the sender's
  // place.
  if (isSilent && sinceHeard_ > kPause) return;  // from all who may, it would pile up
  if (!isSilent) sinceHeard_ = 0;
  // The rate is changed while the samples still have their own channels, hence dataChannels. For
  // example, 2400 mono samples at 24000 Hz become about 4800 at 48000 Hz, then 9600 for two
  // channels, which are 19200 octets.
  if (dataSampleRate != sampleRate_) {
    samples = PcmEncoder::Resample(samples, dataSampleRate, sampleRate_, dataChannels);
  }
  const auto octets = PcmEncoder::Encode(ConvertChannels(samples, dataChannels, channels_));
  // May take only a part: if it writes 6000 of 10000 octets, the last 4000 are lost and reported
  // below.
  const std::size_t written = waiting_->Write(std::span(octets));
  if (written == 0 && !octets.empty()) {
    LogWarning(
        "[AgoraCustomAudioTrackController] Audio buffer full: dropping all incoming PCM data.");
  } else if (written < octets.size()) {
    LogWarning(
        Format("[AgoraCustomAudioTrackController] Audio buffer overflow: dropping {0} bytes.",
               octets.size() - written));
  }
  written_.notify_one();
}

std::size_t AgoraCustomAudioTrackController::WaitingOctets() {
  const std::lock_guard lock(mutex_);
  return waiting_ ? waiting_->Size() : 0;
}

void AgoraCustomAudioTrackController::EachFrame() {
  logs_ = debugLog;
  WatchSender();
  if (pushingInMainThread_) {
    // Made anew each time, so it follows the current format. At most one piece of 50 ms leaves per
    // call.
    rtc::AudioFrame frame = MakeFrame();
    if (TakeInto(frame)) Push(frame);
  }
  onByteBalanceChanged.Raise(static_cast<float>(WaitingOctets()) / kSampleSize);
}

rtc::AudioFrame AgoraCustomAudioTrackController::MakeFrame() const {
  rtc::AudioFrame frame{.samplesPerChannel = sampleRate_ / PUSH_FREQ_PER_SEC,
                        .channels = channels_,
                        .samplesPerSec = sampleRate_};
  // At 48000 Hz mono this is 48000 / 20 = 2400 samples, or 4800 bytes.
  frame.RawBuffer.resize(frame.samplesPerChannel * channels_ * kSampleSize);
  return frame;
}

void AgoraCustomAudioTrackController::PushFrames() {
  // One frame serves for the thread's whole life, since the format can't change before the thread
  // is joined.
  rtc::AudioFrame frame = MakeFrame();
  while (runs_) {
    if (TakeInto(frame)) {
      Push(frame);
    } else {
      std::unique_lock lock(mutex_);
      // Sleeps until a full frame waits or Stop is called. A shorter rest stays in the buffer
      // until more sound arrives.
      written_.wait(lock, [&] { return !runs_ || waiting_->Size() >= frame.RawBuffer.size(); });
    }
  }
}

bool AgoraCustomAudioTrackController::TakeInto(rtc::AudioFrame& frame) {
  const std::lock_guard lock(mutex_);
  if (!waiting_ || waiting_->Size() < frame.RawBuffer.size()) return false;
  waiting_->Take(std::span(frame.RawBuffer));
  return true;
}

// While nobody could hear it, it is lost.
void AgoraCustomAudioTrackController::Push(const rtc::AudioFrame& frame) {
  if (!AgoraMainBehaviour::IsConnectedToAnyChannel()) return;
  // Runs without mutex_, so senders can go on writing while the engine takes the frame.
  AgoraMainBehaviour::UseEngine([&](rtc::RtcEngineEx& engine) {
    const int result = engine.PushAudioFrame(frame, trackId_);
    if (result == 0) return CountPushed(frame, engine.GetAudioTrackCount());
    LogWarning(
        Format("[AgoraCustomAudioTrackController] PushAudioFrame failed! Error code: {0}", result));
  });
}

void AgoraCustomAudioTrackController::CountPushed(const rtc::AudioFrame& frame, int tracks) {
  bytesPushed_ += static_cast<int>(frame.RawBuffer.size());
  // At 48000 Hz mono a second is full at 96000 bytes, after 20 frames of 4800.
  if (bytesPushed_ < frame.samplesPerSec * frame.channels * kSampleSize) return;
  // Reset even when logging is off, so that a line logged later covers one second and not all the
  // time before.
  const int bytes = std::exchange(bytesPushed_, 0);
  if (!logs_) return;
  LogInfo(
      Format("[AgoraCustomAudioTrackController] Pushed 1 second of audio with {0}Hz, {1} "
             "channels, {2} bytes successfully, trackID {3}, trackCount: {4}.",
             frame.samplesPerSec, frame.channels, bytes, trackId_.load(), tracks));
}

}  // namespace zevrin::voice
