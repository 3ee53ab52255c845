#include "voice/rtc/VoiceCleaner.h"

// What its headers want to know.
#define WEBRTC_POSIX
#define WEBRTC_AUDIO_PROCESSING_ONLY_BUILD
#include <webrtc/modules/audio_processing/include/audio_processing.h>

#include <algorithm>
#include <mutex>
#include <new>

#include "engine/loop/Background.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/RingBuffer.h"

namespace zevrin::voice::rtc {

/// What is played, in step with what is recorded, though sound card and frames take it in blocks of
/// different length, and two sound cards never run equally fast.
class VoiceCleaner::Loudspeakers {
 public:
  Loudspeakers() {
    listener_ = engine::AudioOutput::AddListener([this](auto heard) { Hear(heard); });
  }
  ~Loudspeakers() { engine::AudioOutput::RemoveListener(listener_); }

  /// What belongs to the oldest piece of so many recorded samples: silence where nothing has been
  /// played yet.
  std::vector<float> Take(std::size_t recorded) {
    const std::lock_guard lock(mutex_);
    DropDelay(recorded);
    std::vector<float> piece(kPiece);
    if (played_.Size() > recorded + kMost) played_.Drop(played_.Size() - recorded - kMost / 2);
    if (played_.Size() >= kPiece) played_.Take(piece);
    return piece;
  }

 private:
  static constexpr std::size_t kMost = 10 * kPiece;

  /// What is played comes in blocks, so that some of it often waits. But what waits all the time
  /// makes the rest late, and an echo that comes back sooner would not be known. At first that is
  /// what has gathered until the microphone began, later the least of each second.
  void DropDelay(std::size_t recorded) {
    const std::size_t waits = played_.Size() - std::min(played_.Size(), recorded);
    leastWaits_ = std::min(leastWaits_, waits);
    if (--untilDrop_ > 0) return;
    if (leastWaits_ >= kPiece) played_.Drop(leastWaits_);
    leastWaits_ = kVoiceRate;
    untilDrop_ = kVoiceRate / kPiece;
  }

  void Hear(std::span<const float> stereo) {
    const std::lock_guard lock(mutex_);
    for (std::size_t i = 0; i + 1 < stereo.size(); i += 2) {
      played_.Put((stereo[i] + stereo[i + 1]) / 2);
    }
  }

  std::mutex mutex_;
  engine::RingBuffer<float> played_{kVoiceRate};
  int listener_;
  std::size_t leastWaits_ = kVoiceRate;
  std::size_t untilDrop_ = 1;  // in pieces
};

static void Process(webrtc::AudioProcessing& processing, float* piece, std::vector<float> played) {
  // From mixing a sound until it comes back: where the search for it begins.
  constexpr int kWayOfTheEcho = 50;  // milliseconds
  const webrtc::StreamConfig form(kVoiceRate, 1);
  float* const playedPiece = played.data();
  processing.AnalyzeReverseStream(&playedPiece, VoiceCleaner::kPiece, kVoiceRate,
                                  webrtc::AudioProcessing::kMono);
  processing.set_stream_delay_ms(kWayOfTheEcho);
  processing.ProcessStream(&piece, form, form, &piece);
}

static std::shared_ptr<webrtc::AudioProcessing> MakeProcessing() {
  webrtc::Config config;
  config.Set<webrtc::ExtendedFilter>(new webrtc::ExtendedFilter(true));
  config.Set<webrtc::DelayAgnostic>(new webrtc::DelayAgnostic(true));
  std::shared_ptr<webrtc::AudioProcessing> processing(webrtc::AudioProcessing::Create(config));
  if (!processing) throw std::bad_alloc();
  processing->high_pass_filter()->Enable(true);
  processing->echo_cancellation()->Enable(true);
  processing->noise_suppression()->Enable(true);
  processing->gain_control()->set_mode(webrtc::GainControl::kAdaptiveDigital);
  processing->gain_control()->Enable(true);
  // It looks for a late echo only after 15 seconds, of whatever sound.
  constexpr int kUntilItLooks = 1500;
  std::vector<float> silence(VoiceCleaner::kPiece);
  for (int i = 0; i < kUntilItLooks; ++i) Process(*processing, silence.data(), silence);
  return processing;
}

VoiceCleaner::VoiceCleaner()
    : processing_(engine::InBackground(MakeProcessing)),
      loudspeakers_(std::make_unique<Loudspeakers>()) {}

VoiceCleaner::~VoiceCleaner() = default;

void VoiceCleaner::Rest() {
  loudspeakers_.reset();
  waiting_.clear();
}

/// Raising a low voice would raise an echo, too, that isn't known yet.
void VoiceCleaner::RaiseUnlessItEchoes(std::span<const float> played) {
  constexpr float kAudible = 0.001f;
  constexpr int kUntilKnown = 400, kLongestEcho = 50;  // pieces
  if (std::ranges::max(played) >= kAudible) {
    heard_ = std::min(heard_ + 1, kUntilKnown);
    echoes_ = kLongestEcho;
  } else if (echoes_ > 0) {
    --echoes_;
  }
  processing_.Result()->gain_control()->Enable(heard_ == kUntilKnown || echoes_ == 0);
}

std::vector<float> VoiceCleaner::Clean(std::span<const float> recorded) {
  // So much later is what is recorded than what is played, or an echo could seem to come first.
  constexpr std::size_t kLead = kPiece / 2;
  if (!processing_.IsDone()) return {};
  if (!loudspeakers_) loudspeakers_ = std::make_unique<Loudspeakers>();
  waiting_.insert(waiting_.end(), recorded.begin(), recorded.end());
  std::size_t done = 0;
  for (; done + kPiece + kLead <= waiting_.size(); done += kPiece) {
    std::vector<float> played = loudspeakers_->Take(waiting_.size() - done - kLead);
    RaiseUnlessItEchoes(played);
    Process(*processing_.Result(), waiting_.data() + done, std::move(played));
  }
  const auto end = waiting_.begin() + static_cast<std::ptrdiff_t>(done);
  std::vector<float> cleaned(waiting_.begin(), end);
  waiting_.erase(waiting_.begin(), end);
  return cleaned;
}

}  // namespace zevrin::voice::rtc
