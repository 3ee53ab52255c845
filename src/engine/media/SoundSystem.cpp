#include "engine/media/SoundSystem.h"

#include <SDL.h>

#include <algorithm>
#include <limits>
#include <string_view>
#include <vector>

#include "engine/loop/Clock.h"
#include "engine/media/SoundServer.h"

namespace engine {
namespace {

// Between two starts, in seconds. It grows while there is a sound system without any device, since
// beginning that anew can take a tenth of a second.
constexpr double kShortestWait = 2, kLongestWait = 30;

struct SoundSystemState {
  std::vector<SoundDevice*> devices;
  bool hasLostOne = false;
  double started = -std::numeric_limits<double>::infinity();
  double wait = kShortestWait;
};

SoundSystemState& TheSoundSystem() {
  static auto* state = new SoundSystemState;
  return *state;
}

bool MayStart() {
  const auto& state = TheSoundSystem();
  return Clock::UnscaledNow() - state.started >= state.wait;
}

bool MayMeetSoundServer() {
  const char* driver = SDL_GetHint(SDL_HINT_AUDIODRIVER);
  return !driver || std::string_view(driver).find("pulse") != std::string_view::npos;
}

}  // namespace

bool StartSoundSystem() {
  if (SDL_WasInit(SDL_INIT_AUDIO)) return true;
  if (!MayStart()) return false;
  auto& state = TheSoundSystem();
  state.started = Clock::UnscaledNow();
  SDL_SetHint(SDL_HINT_AUDIO_INCLUDE_MONITORS, "1");  // see Microphone::ListenToOutput
  return (!MayMeetSoundServer() || IsSoundServerFit()) && SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
}

SoundDevice::SoundDevice(Use use, const std::string& name, const SDL_AudioSpec& form) {
  const int records = use == Use::Record;
  auto& state = TheSoundSystem();
  state.devices.push_back(this);
  if (!StartSoundSystem()) return;
  const bool isOutdated = state.hasLostOne || SDL_GetNumAudioDevices(records) == 0;
  if (isOutdated && !DoesAnyRun() && MayStart()) BeginAnew();
  // Asking for a device where there is none makes the system complain at length.
  if (!SDL_WasInit(SDL_INIT_AUDIO) || SDL_GetNumAudioDevices(records) == 0) return;
  id_ = SDL_OpenAudioDevice(name.empty() ? nullptr : name.c_str(), records, &form, nullptr, 0);
  if (!id_) return;
  state.wait = kShortestWait;
  SDL_PauseAudioDevice(id_, 0);
}

SoundDevice::~SoundDevice() {
  auto& state = TheSoundSystem();
  std::erase(state.devices, this);
  if (!id_) return;
  state.hasLostOne |= !Runs();
  SDL_CloseAudioDevice(id_);
}

bool SoundDevice::Runs() const {
  return id_ && SDL_GetAudioDeviceStatus(id_) != SDL_AUDIO_STOPPED;
}

bool SoundDevice::DoesAnyRun() {
  return std::ranges::any_of(TheSoundSystem().devices, &SoundDevice::Runs);
}

void SoundDevice::BeginAnew() {
  auto& state = TheSoundSystem();
  // Whoever went round a server that is about to come back would take the sound card from it.
  if (state.hasLostOne) SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
  state.hasLostOne = false;
  state.wait = std::min(2 * state.wait, kLongestWait);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
  for (SoundDevice* device : state.devices) device->id_ = 0;  // closed with it
  StartSoundSystem();
}

}  // namespace engine
