#include "engine/media/Microphone.h"

#include <SDL.h>

#include <algorithm>
#include <map>
#include <memory>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/media/PcmEncoder.h"
#include "engine/media/SoundSystem.h"

namespace engine {
namespace {

class SoundCardInput : public MicrophoneStream {
 public:
  SoundCardInput(const std::string& device, int rate) {
    const SDL_AudioSpec wanted{.freq = rate, .format = AUDIO_F32SYS, .channels = 1, .samples = 512};
    device_ = SDL_OpenAudioDevice(device.c_str(), 1, &wanted, nullptr, 0);
    if (device_) SDL_PauseAudioDevice(device_, 0);
  }
  ~SoundCardInput() override { SDL_CloseAudioDevice(device_); }

  bool IsOpen() const { return device_ != 0; }
  std::vector<float> Take() override {
    std::vector<float> samples(SDL_GetQueuedAudioSize(device_) / sizeof(float));
    SDL_DequeueAudio(device_, samples.data(), static_cast<Uint32>(samples.size() * sizeof(float)));
    return samples;
  }

 private:
  SDL_AudioDeviceID device_;
};

class StandIn : public MicrophoneStream {
 public:
  StandIn(const Sound& sound, int rate)
      : samples_(PcmEncoder::Resample(OneChannel(sound), sound.rate, rate)),
        rate_(rate),
        last_(Clock::UnscaledNow()) {}

  std::vector<float> Take() override {
    const double now = Clock::UnscaledNow();
    due_ += (now - std::exchange(last_, now)) * rate_;
    std::vector<float> taken(samples_.empty() ? 0 : static_cast<std::size_t>(due_ + 1e-6));
    due_ -= static_cast<double>(taken.size());
    for (float& sample : taken) sample = samples_[at_++ % samples_.size()];
    return taken;
  }

 private:
  static std::vector<float> OneChannel(const Sound& sound) {
    std::vector<float> samples(sound.Moments());
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = sound.samples[i * sound.channels];
    return samples;
  }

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
    position = (position + samples.size()) % clip->Moments();
  }
};

struct Microphones {
  std::vector<std::pair<std::string, Sound>> standIns;
  std::map<std::string, Recording> recordings;
};

Microphones& TheMicrophones() {
  static auto* state = new Microphones;
  return *state;
}

std::unique_ptr<MicrophoneStream> Open(const std::string& device, int rate) {
  for (const auto& [name, sound] : TheMicrophones().standIns) {
    if (name == device) return std::make_unique<StandIn>(sound, rate);
  }
  auto input = std::make_unique<SoundCardInput>(device, rate);
  if (input->IsOpen()) return input;
  LogWarning("The microphone " + device + " can't be used: " + SDL_GetError());
  return nullptr;
}

// An empty name means the first device.
std::string Named(const std::string& device) {
  if (!device.empty()) return device;
  const auto devices = Microphone::Devices();
  return devices.empty() ? "" : devices.front();
}

// So sound servers call the device that records what another one plays.
constexpr std::string_view kMonitorOf = "Monitor of ";

bool IsMonitor(const std::string& device) {
  return device.starts_with(kMonitorOf);
}

std::vector<std::string> RecordingDevices() {
  std::vector<std::string> devices;
  for (const auto& [name, sound] : TheMicrophones().standIns) devices.push_back(name);
  const int count = StartSoundSystem() ? SDL_GetNumAudioDevices(1) : 0;
  for (int i = 0; i < count; ++i) devices.push_back(SDL_GetAudioDeviceName(i, 1));
  return devices;
}

std::string StandardOutput() {
  char* name = nullptr;
  SDL_AudioSpec form;
  if (SDL_GetDefaultAudioInfo(&name, &form, 0) != 0 || !name) return "";
  const std::string output = name;
  SDL_free(name);
  return output;
}

}  // namespace

std::vector<std::string> Microphone::Devices() {
  auto devices = RecordingDevices();
  std::erase_if(devices, IsMonitor);
  return devices;
}

std::unique_ptr<MicrophoneStream> Microphone::ListenToOutput(int sampleRate) {
  const auto devices = RecordingDevices();
  auto monitor = std::ranges::find(devices, std::string(kMonitorOf) + StandardOutput());
  if (monitor == devices.end()) monitor = std::ranges::find_if(devices, IsMonitor);
  return monitor == devices.end() ? nullptr : Open(*monitor, sampleRate);
}

std::unique_ptr<MicrophoneStream> Microphone::Listen(const std::string& device, int sampleRate) {
  const std::string name = Named(device);
  return name.empty() ? nullptr : Open(name, sampleRate);
}

AudioClip* Microphone::Start(const std::string& device, int seconds, int sampleRate) {
  const std::string name = Named(device);
  if (name.empty() || seconds <= 0 || sampleRate <= 0) return nullptr;
  End(name);
  auto input = Open(name, sampleRate);
  if (!input) return nullptr;
  const std::size_t moments = static_cast<std::size_t>(seconds) * sampleRate;
  auto& clip = AudioClip::Make(name, {std::vector<float>(moments), 1, sampleRate});
  TheMicrophones().recordings[name] = {std::move(input), &clip};
  return &clip;
}

void Microphone::End(const std::string& device) {
  TheMicrophones().recordings.erase(Named(device));
}

bool Microphone::IsRecording(const std::string& device) {
  return TheMicrophones().recordings.contains(Named(device));
}

int Microphone::Position(const std::string& device) {
  const auto found = TheMicrophones().recordings.find(Named(device));
  return found == TheMicrophones().recordings.end() ? -1 : static_cast<int>(found->second.position);
}

void Microphone::AddStandIn(const std::string& device, Sound sound) {
  TheMicrophones().standIns.emplace_back(device, std::move(sound));
}

void Microphone::Step() {
  for (auto& [device, recording] : TheMicrophones().recordings) recording.Take();
}

}  // namespace engine
