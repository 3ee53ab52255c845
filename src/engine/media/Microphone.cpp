#include "engine/media/Microphone.h"

#include <SDL.h>

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/media/PcmEncoder.h"
#include "engine/media/SoundSystem.h"

namespace engine {
namespace {

/// One that is open. What it misses is silence.
class Input {
 public:
  virtual ~Input() = default;
  virtual std::vector<float> Take() = 0;
  virtual bool Runs() const = 0;
  virtual bool HasGone() const = 0;
};

class SoundCardInput : public Input {
 public:
  SoundCardInput(const std::string& device, int rate)
      : device_(SoundUse::Record, device,
                {.freq = rate, .format = AUDIO_F32SYS, .channels = 1, .samples = 512}) {}

  std::vector<float> Take() override {
    // SDL counts in octets. Rounding down keeps to whole samples, and what arrives between the two
    // calls stays queued for the next Take.
    std::vector<float> samples(SDL_GetQueuedAudioSize(device_.Id()) / sizeof(float));
    SDL_DequeueAudio(device_.Id(), samples.data(),
                     static_cast<Uint32>(samples.size() * sizeof(float)));
    return samples;
  }
  bool Runs() const override { return device_.Runs(); }
  bool HasGone() const override { return device_.HasGone(); }

 private:
  SoundDevice device_;
};

// Plays a sound in a loop at the pace of the clock. It works on its own resampled copy and holds
// the original weakly, merely to notice its removal.
class StandIn : public Input {
 public:
  StandIn(const std::shared_ptr<const Sound>& sound, int rate)
      : sound_(sound),
        samples_(PcmEncoder::Resample(OneChannel(*sound), sound->rate, rate)),
        rate_(rate),
        last_(Clock::UnscaledNow()) {}

  std::vector<float> Take() override {
    constexpr double kMost = 1;  // seconds: a machine that sleeps records nothing
    const double now = Clock::UnscaledNow();
    // Fractions of a sample are carried over, so that the pace holds: 10.5 ms at 44100 give
    // 463.05, of which 463 are taken and 0.05 stays due.
    due_ += std::min(now - std::exchange(last_, now), kMost) * rate_;
    // The small addition makes up for rounding, or 799.9999999 would give 799. An empty sound
    // yields nothing, which also keeps the modulo below from dividing by zero.
    std::vector<float> taken(samples_.empty() ? 0 : static_cast<std::size_t>(due_ + 1e-6));
    due_ -= static_cast<double>(taken.size());
    for (float& sample : taken) sample = samples_[at_++ % samples_.size()];
    return taken;
  }
  bool Runs() const override { return !HasGone(); }
  bool HasGone() const override { return sound_.expired(); }

 private:
  static std::vector<float> OneChannel(const Sound& sound) {
    std::vector<float> samples(sound.Moments());
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = sound.samples[i * sound.channels];
    return samples;
  }

  std::weak_ptr<const Sound> sound_;  // none once it has been removed
  std::vector<float> samples_;
  std::size_t at_ = 0;
  int rate_;
  double last_;
  double due_ = 0;
};

struct Recording {
  std::unique_ptr<MicrophoneStream> input;
  Ref<AudioClip> clip;
  std::size_t position = 0;

  void Take() {
    const auto samples = input->Take();
    if (!clip || samples.empty()) return;
    clip->Write(position, samples);
    // Goes round: in a clip of 48000 moments, 800 samples from 47800 on lead to 600. Start makes
    // no clip without moments, so this can't divide by zero.
    position = (position + samples.size()) % clip->Moments();
  }
};

struct Microphones {
  std::vector<std::pair<std::string, std::shared_ptr<const Sound>>> standIns;
  std::map<std::string, Recording> recordings;
};

Microphones& TheMicrophones() {
  // Never deleted, so no device is closed while the program's static objects are being destroyed.
  static auto* state = new Microphones;
  return *state;
}

// So sound servers call the device that records what another one plays.
constexpr std::string_view kMonitorOf = "Monitor of ";

bool IsMonitor(const std::string& device) {
  return device.starts_with(kMonitorOf);
}

std::vector<std::string> RecordingDevices() {
  std::vector<std::string> devices;
  for (const auto& [name, sound] : TheMicrophones().standIns) devices.push_back(name);
  std::ranges::move(SoundDevices(SoundUse::Record), std::back_inserter(devices));
  return devices;
}

/// The names of the devices that may be listened to now, the best first; "" is whichever the system
/// takes for the standard one.
using Choice = std::function<std::vector<std::string>()>;

std::vector<std::string> Prefer(const std::string& wanted, std::vector<std::string> devices) {
  // Moves the wanted one to the front and keeps the order of the rest; if it is missing, the list
  // stays as it is.
  std::ranges::stable_partition(devices, [&](const auto& device) { return device == wanted; });
  return devices;
}

/// With a microphone's name. Without any, the system would record its own output in their place.
std::vector<std::string> ChooseMicrophone(const std::string& wanted) {
  auto devices = RecordingDevices();
  std::erase_if(devices, IsMonitor);
  if (devices.empty() || std::ranges::find(devices, wanted) != devices.end()) {
    return Prefer(wanted, std::move(devices));
  }
  const auto& standIns = TheMicrophones().standIns;
  // The wanted one is missing or unnamed. Once it appears, the list starts with its name instead,
  // and the stream changes over.
  return {standIns.empty() ? "" : standIns.front().first};
}

/// That of the given output. While it isn't there, another one.
std::vector<std::string> ChooseMonitor(const std::string& output) {
  auto devices = RecordingDevices();
  std::erase_if(devices, std::not_fn(IsMonitor));
  return Prefer(std::string(kMonitorOf) + output, std::move(devices));
}

/// Follows the choice, and opens anew what the system has ended.
class LastingStream : public MicrophoneStream {
 public:
  // Follows at once, so that Records already tells the caller whether a device could be opened.
  LastingStream(Choice choose, int rate) : choose_(std::move(choose)), rate_(rate) { Follow(); }

  std::vector<float> Take() override {
    Follow();
    return Records() ? input_->Take() : std::vector<float>();
  }
  bool Records() const override { return input_ && input_->Runs(); }
  bool HearsRoom() const override { return dynamic_cast<const SoundCardInput*>(input_.get()); }

 private:
  void Follow() {
    const double now = Clock::UnscaledNow();
    const auto devices = choose_();
    const auto best = devices.empty() ? std::nullopt : std::optional(devices.front());
    // Compares the old best with the new. A change closes the current input even if it still runs,
    // and the new best gets its try at once, with a fresh count.
    if (std::exchange(best_, best) != best) {
      input_.reset();
      nextTry_ = now;
      inVain_ = 0;
    }
    hasRecorded_ |= Records();
    if (!best || (input_ && !input_->HasGone()) || now < nextTry_) return;
    constexpr double kRetryInterval = 1;  // seconds
    constexpr std::size_t kTries = 3;     // then the next one's turn has come
    nextTry_ = now + kRetryInterval;
    // One that was unplugged may still be listed.
    if (input_ && !std::exchange(hasRecorded_, false)) ++inVain_;
    input_.reset();  // before another is open
    // With two devices, counts 0 to 2 give the first, 3 to 5 the second, and 6 the first again.
    const std::string& device = devices[inVain_ / kTries % devices.size()];
    input_ = Open(device);
    // Warns once in the stream's life, or a device that keeps failing would fill the log.
    if (Records() || std::exchange(hasWarned_, true)) return;
    LogWarning("The microphone " + device + " can't be used: " + SoundFailure());
  }

  std::unique_ptr<Input> Open(const std::string& device) const {
    for (const auto& [name, sound] : TheMicrophones().standIns) {
      if (name == device) return std::make_unique<StandIn>(sound, rate_);
    }
    return std::make_unique<SoundCardInput>(device, rate_);
  }

  const Choice choose_;
  const int rate_;
  std::optional<std::string> best_;
  std::size_t inVain_ = 0;  // how often one could not be opened
  std::unique_ptr<Input> input_;
  bool hasRecorded_ = false;
  double nextTry_ = 0;
  bool hasWarned_ = false;
};

}  // namespace

std::vector<std::string> Microphone::Devices() {
  auto devices = RecordingDevices();
  std::erase_if(devices, IsMonitor);
  const std::size_t standIns = TheMicrophones().standIns.size();
  if (devices.size() > standIns + 1) {
    const std::string standard = StandardSoundDevice(SoundUse::Record);
    std::stable_partition(devices.begin() + static_cast<std::ptrdiff_t>(standIns), devices.end(),
                          [&](const std::string& device) { return device == standard; });
  }
  return devices;
}

std::unique_ptr<MicrophoneStream> Microphone::ListenToOutput(int sampleRate) {
  // The standard output is looked up once, here; the stream keeps to its monitor even if the
  // standard changes later.
  const auto choose = [output = StandardSoundDevice(SoundUse::Play)] {
    return ChooseMonitor(output);
  };
  auto stream = std::make_unique<LastingStream>(choose, sampleRate);
  if (!stream->Records()) return nullptr;
  return stream;
}

bool Microphone::CanListenToOutput() {
  return !ChooseMonitor("").empty();
}

std::unique_ptr<MicrophoneStream> Microphone::Listen(const std::string& device, int sampleRate) {
  return std::make_unique<LastingStream>([device] { return ChooseMicrophone(device); }, sampleRate);
}

AudioClip* Microphone::Start(const std::string& device, int seconds, int sampleRate) {
  if (seconds <= 0 || sampleRate <= 0) return nullptr;
  // Closes an earlier recording of that name before the device is opened again; it stays ended
  // even if the new start fails.
  End(device);
  auto input = Listen(device, sampleRate);
  if (!input->Records()) return nullptr;
  const std::size_t moments = static_cast<std::size_t>(seconds) * sampleRate;
  auto& clip = AudioClip::Make(device, {std::vector<float>(moments), 1, sampleRate});
  TheMicrophones().recordings[device] = {std::move(input), &clip};
  return &clip;
}

void Microphone::End(const std::string& device) {
  TheMicrophones().recordings.erase(device);
}

bool Microphone::IsRecording(const std::string& device) {
  // True until End, also while the device is unplugged.
  return TheMicrophones().recordings.contains(device);
}

int Microphone::Position(const std::string& device) {
  const auto found = TheMicrophones().recordings.find(device);
  return found == TheMicrophones().recordings.end() ? -1 : static_cast<int>(found->second.position);
}

void Microphone::AddStandIn(const std::string& device, Sound sound) {
  TheMicrophones().standIns.emplace_back(device, std::make_shared<const Sound>(std::move(sound)));
}
void Microphone::RemoveStandIn(const std::string& device) {
  // The list is the sound's only owner, so streams that play it find it gone at their next Take.
  std::erase_if(TheMicrophones().standIns, [&](const auto& each) { return each.first == device; });
}

void Microphone::Step() {
  for (auto& [device, recording] : TheMicrophones().recordings) recording.Take();
}

}  // namespace engine
