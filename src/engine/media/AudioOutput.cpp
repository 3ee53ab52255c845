/*
 * Mixes all strips into one stereo stream, driven by the sound card's callback or, when no card
 * runs, by Step() once a frame. Both end in Mix(), and soundCardMixes decides which of them may
 * call it, so that two threads don't mix at once. A second mutex guards strips, recording,
 * listeners and mode, which the main thread changes while the card's thread may be reading them. A
 * newly opened card gets silence until HasSoundCard() has run and handed the mixing over.
 */
#include "engine/media/AudioOutput.h"

#include <SDL.h>

#include <algorithm>
#include <map>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/media/MixerStrip.h"
#include "engine/media/Sound.h"
#include "engine/media/SoundSystem.h"

namespace engine {
namespace {

constexpr int kRate = 48000;
constexpr std::size_t kBlock = 1024;  // moments that are mixed at a time
constexpr double kMostSeconds = 10;   // of a frame that took very long
constexpr double kRetryInterval = 1;  // seconds

struct OutputState {
  std::mutex mutex;
  std::vector<std::shared_ptr<MixerStrip>> strips;
  std::unique_ptr<SoundWriter> recording;
  std::map<int, AudioOutput::Listener> listeners;
  int lastListener = 0;
  SpeakerMode mode = SpeakerMode::Stereo;

  bool wantsSoundCard = false;
  std::optional<SoundDevice> soundCard;
  double nextTry = 0;
  double due = 0;  // moments that have passed without a sound card and are not yet mixed

  std::mutex mixing;            // held while the sound card has something mixed
  bool soundCardMixes = false;  // else the frame does

  /// From then on the sound card mixes, or the frame again.
  bool HasSoundCard() {
    if (soundCard && soundCard->HasGone()) soundCard.reset();
    const bool runs = soundCard && soundCard->Runs();
    // Read without the lock, as only the main thread writes it. The write below takes the lock and
    // so waits for a callback that is still mixing, before the frame may mix in its place.
    if (runs == soundCardMixes) return runs;
    const std::lock_guard lock(mixing);
    return soundCardMixes = runs;
  }
};

// Never torn down: the sound card's thread may run until the very end.
OutputState& TheOutput() {
  static auto* state = new OutputState;
  return *state;
}

void Mix(std::span<float> heard) {
  auto& state = TheOutput();
  std::unique_lock lock(state.mutex);
  // The copy shares ownership, so a strip that is removed meanwhile lives until its mixing ends.
  // The lock is open while strips mix, so Add() and Remove() needn't wait for that.
  const auto strips = state.strips;
  lock.unlock();
  std::ranges::fill(heard, 0.f);
  for (const auto& strip : strips) strip->Mix(heard, kRate);

  lock.lock();
  // Averages each pair, so 0.5 and 0.1 both become 0.3. It comes before the recording and the
  // listeners, which therefore get mono too, still as two channels.
  if (state.mode == SpeakerMode::Mono) {
    for (std::size_t i = 0; i < heard.size(); i += 2) {
      heard[i] = heard[i + 1] = (heard[i] + heard[i + 1]) / 2;
    }
  }
  if (state.recording) state.recording->Add(heard.data(), heard.size() / 2);
  // Called with the mutex held, which is what makes RemoveListener() wait. A listener must
  // therefore not call anything here that locks it again.
  for (const auto& [id, listener] : state.listeners) listener(heard);
}

// One that is yet to be closed still asks.
void FillForSoundCard(void*, Uint8* octets, int count) {
  // Zeros are silence in float samples, and that is what the card plays if the frame does the
  // mixing.
  std::fill_n(octets, count, Uint8{0});
  auto& state = TheOutput();
  const std::lock_guard lock(state.mixing);
  if (!state.soundCardMixes) return;
  Mix({reinterpret_cast<float*>(octets), static_cast<std::size_t>(count) / sizeof(float)});
}

void OpenSoundCard() {
  auto& state = TheOutput();
  // Set before the attempt, so that a failing one is repeated by Step() after a second and not in
  // every frame.
  state.nextTry = Clock::UnscaledNow() + kRetryInterval;
  state.soundCard.reset();
  const SDL_AudioSpec wanted{.freq = kRate,
                             .format = AUDIO_F32SYS,
                             .channels = 2,
                             .samples = kBlock,
                             .callback = FillForSoundCard};
  state.soundCard.emplace(SoundUse::Play, "", wanted);
}

}  // namespace

int AudioOutput::SampleRate() {
  return kRate;
}

bool AudioOutput::UseSoundCard() {
  auto& state = TheOutput();
  state.wantsSoundCard = true;
  if (!state.soundCard) OpenSoundCard();
  // Drops a device that turned out to be gone, so what is left in soundCard afterwards is the
  // answer. After a failure wantsSoundCard stays set, and Step() goes on trying.
  state.HasSoundCard();
  if (state.soundCard) return true;
  LogWarning("No sound card can be used. " + SoundFailure());
  return false;
}

void AudioOutput::LeaveSoundCard() {
  TheOutput().wantsSoundCard = false;
  TheOutput().soundCard.reset();
  TheOutput().HasSoundCard();
}

SpeakerMode AudioOutput::GetSpeakerMode() {
  const std::lock_guard lock(TheOutput().mutex);
  return TheOutput().mode;
}
void AudioOutput::SetSpeakerMode(SpeakerMode mode) {
  const std::lock_guard lock(TheOutput().mutex);
  TheOutput().mode = mode;
}

void AudioOutput::RecordTo(const std::filesystem::path& file) {
  // Opened before the lock is taken: if it throws, a running recording goes on, and the mixer
  // doesn't wait for the file.
  auto writer = std::make_unique<SoundWriter>(file, 2, kRate);
  const std::lock_guard lock(TheOutput().mutex);
  TheOutput().recording = std::move(writer);
}
void AudioOutput::StopRecording() {
  const std::lock_guard lock(TheOutput().mutex);
  TheOutput().recording.reset();
}

int AudioOutput::AddListener(Listener listener) {
  const std::lock_guard lock(TheOutput().mutex);
  TheOutput().listeners[++TheOutput().lastListener] = std::move(listener);
  return TheOutput().lastListener;
}
void AudioOutput::RemoveListener(int listener) {
  const std::lock_guard lock(TheOutput().mutex);
  TheOutput().listeners.erase(listener);
}

void AudioOutput::Add(std::shared_ptr<MixerStrip> strip) {
  const std::lock_guard lock(TheOutput().mutex);
  TheOutput().strips.push_back(std::move(strip));
}
void AudioOutput::Remove(const MixerStrip& strip) {
  const std::lock_guard lock(TheOutput().mutex);
  std::erase_if(TheOutput().strips, [&](const auto& each) { return each.get() == &strip; });
}

void AudioOutput::Step() {
  auto& state = TheOutput();
  if (state.HasSoundCard()) return;
  // A card opened here takes over at the next HasSoundCard() at the earliest, so this frame still
  // mixes its own time.
  if (state.wantsSoundCard && !state.soundCard && Clock::UnscaledNow() >= state.nextTry) {
    OpenSoundCard();
  }
  // At 60 frames a second each adds about 800 moments, and the fraction is kept for the next
  // frame. 2500 due moments are mixed as 1024, 1024 and 452.
  state.due += std::min(Clock::UnscaledDelta(), kMostSeconds) * kRate;
  std::vector<float> heard;
  while (state.due >= 1) {
    const std::size_t moments = std::min(static_cast<std::size_t>(state.due), kBlock);
    heard.resize(moments * 2);
    Mix(heard);
    state.due -= static_cast<double>(moments);
  }
}

}  // namespace engine
