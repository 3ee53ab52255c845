/*
 * Carries sound out of the voice engine's callbacks along two paths. Recorded frames are queued
 * under recordedMutex_ until EachFrame raises them as an event, from which an enabled
 * AgoraMicrophone makes PCM at its own rate. Frames of other users go to the registered handlers
 * within the callback itself, under handlersMutex_. PlaybackListening holds one such registration
 * at a time and gives it back by its number.
 */
#include "voice/AgoraAudioFrameObserver.h"

#include <algorithm>
#include <utility>

#include "engine/core/Console.h"
#include "engine/media/PcmEncoder.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

using engine::PcmEncoder;

namespace {

constexpr std::size_t kMostRecorded = 50;  // frames that wait for the main thread: 5 s

}  // namespace

int AgoraAudioFrameObserver::RegisterAudioFramePlaybackHandler(std::string sourceID,
                                                               PlaybackHandler handler) {
  const std::lock_guard lock(handlersMutex_);
  // Numbers start at 1, so the 0 that a new PlaybackListening holds matches no handler.
  handlers_.push_back({++lastHandler_, std::move(sourceID), std::move(handler)});
  return lastHandler_;
}

void AgoraAudioFrameObserver::UnregisterAudioFramePlaybackHandler(int handler) {
  // The playback callback holds this mutex while it calls handlers, so after the return no call of
  // this handler runs or follows. A handler that came here itself would lock the mutex twice.
  const std::lock_guard lock(handlersMutex_);
  std::erase_if(handlers_, [&](const Handler& each) { return each.number == handler; });
}

bool AgoraAudioFrameObserver::OnRecordAudioFrame(const std::string& channelId,
                                                 const rtc::AudioFrame& frame) {
  if (!channelId.empty()) {
    engine::LogWarning(
        "[AgoraAudioFrameObserver] OnRecordAudioFrame: Ignoring record AudioFrame from channelId:" +
        channelId + ", expected empty channelId for recording");
    return true;
  }
  const std::lock_guard lock(recordedMutex_);
  // Once 50 frames wait, new ones are dropped and the older ones kept, so the queue stays bounded
  // if the main thread stalls.
  if (recorded_.size() < kMostRecorded) recorded_.push_back(frame);
  return true;
}

bool AgoraAudioFrameObserver::OnPlaybackAudioFrameBeforeMixing(const std::string& channelId,
                                                               std::uint32_t uid,
                                                               const rtc::AudioFrame& frame) {
  const std::string source = SourceID(channelId, uid);
  const std::lock_guard lock(handlersMutex_);
  for (const Handler& handler : handlers_) {
    if (handler.sourceID.empty() || handler.sourceID == source) handler.call(channelId, uid, frame);
  }
  return true;
}

void AgoraAudioFrameObserver::EachFrame() {
  std::unique_lock lock(recordedMutex_);
  // The whole queue is taken and the lock released before the event is raised, so slow listeners
  // don't hold up the recording callback.
  const auto recorded = std::exchange(recorded_, {});
  lock.unlock();
  for (const auto& frame : recorded) OnRecordedAudioFrameReceived.Raise(frame);
}

void AgoraAudioFrameObserver::WhenDestroyed() {
  if (auto* engine = AgoraMainBehaviour::RtcEngine()) engine->UnregisterAudioFrameObserver(this);
}

void PlaybackListening::Begin(std::string sourceID,
                              AgoraAudioFrameObserver::PlaybackHandler handler) {
  // Comes first, so the former handler is gone even if no observer is found below.
  End();
  auto* owner = AgoraMainBehaviour::instance.Get();
  observer_ = owner ? owner->Owner().Get<AgoraAudioFrameObserver>() : nullptr;
  if (!observer_) return;
  handler_ = observer_->RegisterAudioFramePlaybackHandler(std::move(sourceID), std::move(handler));
}

void PlaybackListening::End() {
  if (observer_) observer_->UnregisterAudioFramePlaybackHandler(handler_);
  // A set observer_ stands for a live registration; clearing it makes a second End do nothing.
  observer_ = nullptr;
}

void AgoraMicrophone::WhenEnabled() {
  // The event is static, so no observer needs to exist yet.
  AgoraAudioFrameObserver::OnRecordedAudioFrameReceived.Add(this,
                                                            &AgoraMicrophone::ProcessAudioFrame);
}

void AgoraMicrophone::WhenDisabled() {
  AgoraAudioFrameObserver::OnRecordedAudioFrameReceived.Remove(this,
                                                               &AgoraMicrophone::ProcessAudioFrame);
}

void AgoraMicrophone::ProcessAudioFrame(rtc::AudioFrame frame) {
  if (frame.RawBuffer.empty()) return;
  // For example, 4800 samples at 48000 Hz become about 2400 at the default 24000 Hz. Both events
  // below carry this same sound.
  const auto samples = PcmEncoder::Resample(PcmEncoder::Decode(frame.RawBuffer),
                                            frame.samplesPerSec, outputSampleRate);
  if (convertToFloat) OnFloat16BufferReceived.Raise(samples);
  OnPCM16BufferReceived.Raise(PcmEncoder::Encode(samples));
}

}  // namespace zevrin::voice
