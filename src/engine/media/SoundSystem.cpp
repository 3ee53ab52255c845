#include "engine/media/SoundSystem.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <limits>
#include <string_view>

#include "engine/loop/Clock.h"
#include "engine/media/SoundServer.h"
#include "engine/media/SoundThread.h"

namespace engine {
namespace {

// Between two starts, in seconds. It grows while there is a sound system without any device, since
// beginning that anew can take a tenth of a second.
constexpr double kShortestWait = 2, kLongestWait = 30;

struct SoundSystemState {
  std::vector<SoundDevice*> devices;
  std::array<std::vector<std::string>, 2> names;  // by use, as last asked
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

// On the sound thread.
void Begin() {
  SDL_SetHint(SDL_HINT_AUDIO_INCLUDE_MONITORS, "1");  // see Microphone::ListenToOutput
  const SoundServer server = MayMeetSoundServer() ? AskSoundServer() : SoundServer::Fit;
  if (server == SoundServer::Fit) {
    SDL_InitSubSystem(SDL_INIT_AUDIO);
  } else if (server == SoundServer::Missing && !SDL_GetHint(SDL_HINT_AUDIODRIVER)) {
    // A server may come at any moment, and isn't fit before it has an output.
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "alsa");
    SDL_InitSubSystem(SDL_INIT_AUDIO);
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
  }
  SoundThread::NoteFailure(SDL_GetError());
}

/// Whether SDL can be asked for devices. After a while it is begun anew if it couldn't.
bool HasBegun() {
  if (SoundThread::Hangs()) return false;
  if (SDL_WasInit(SDL_INIT_AUDIO)) return true;
  if (!MayStart()) return false;
  TheSoundSystem().started = Clock::UnscaledNow();
  return SoundThread::Do(Begin) && SDL_WasInit(SDL_INIT_AUDIO);
}

}  // namespace

std::vector<std::string> SoundDevices(SoundUse use) {
  const int records = use == SoundUse::Record;
  auto& names = TheSoundSystem().names.at(static_cast<std::size_t>(records));
  const bool hasBegun = HasBegun();
  if (SoundThread::Hangs()) return names;
  names.clear();
  const int count = hasBegun ? SDL_GetNumAudioDevices(records) : 0;
  for (int i = 0; i < count; ++i) names.emplace_back(SDL_GetAudioDeviceName(i, records));
  return names;
}

// Not for each frame: SDL frees this name on a thread of its own whenever a device changes.
std::string StandardSoundDevice(SoundUse use) {
  char* name = nullptr;
  SDL_AudioSpec form;
  const int records = use == SoundUse::Record;
  if (!HasBegun() || SDL_GetDefaultAudioInfo(&name, &form, records) != 0 || !name) return "";
  const std::string device = name;
  SDL_free(name);
  return device;
}

std::string SoundFailure() {
  return SoundThread::Hangs() ? "The sound server doesn't answer" : SoundThread::LastFailure();
}

struct SoundDevice::Opened {
  std::atomic<bool> isWanted = true;
  std::atomic<bool> isOpening = true;
  std::atomic<SDL_AudioDeviceID> id = 0;

  // Both on the sound thread.
  void Open(SoundUse use, const std::string& name, const SDL_AudioSpec& form) {
    if (isWanted) {
      const char* const device = name.empty() ? nullptr : name.c_str();
      id = SDL_OpenAudioDevice(device, use == SoundUse::Record, &form, nullptr, 0);
      if (id) SDL_PauseAudioDevice(id, 0);
      if (!id) SoundThread::NoteFailure(SDL_GetError());
    }
    isOpening = false;
  }
  void Close() {
    if (id) SDL_CloseAudioDevice(id);
  }
};

SoundDevice::SoundDevice(SoundUse use, const std::string& name, const SDL_AudioSpec& form)
    : opened_(std::make_shared<Opened>()) {
  auto& state = TheSoundSystem();
  state.devices.push_back(this);
  const bool isOutdated = HasBegun() && (state.hasLostOne || SoundDevices(use).empty());
  if (isOutdated && !DoesAnyRun() && MayStart()) BeginAnew();
  // Asking for a device where there is none makes the system complain at length.
  if (!HasBegun() || SoundDevices(use).empty()) {
    opened_->isOpening = false;
    return;
  }
  SoundThread::Do([=, opened = opened_] { opened->Open(use, name, form); });
  if (opened_->id) state.wait = kShortestWait;
}

SoundDevice::~SoundDevice() {
  auto& state = TheSoundSystem();
  std::erase(state.devices, this);
  state.hasLostOne |= opened_->id && HasGone();
  opened_->isWanted = false;
  if (opened_->isOpening || opened_->id) SoundThread::Do([opened = opened_] { opened->Close(); });
}

std::uint32_t SoundDevice::Id() const {
  return opened_->id;
}

bool SoundDevice::Runs() const {
  const SDL_AudioDeviceID id = opened_->id;
  return !opened_->isOpening && id && SDL_GetAudioDeviceStatus(id) != SDL_AUDIO_STOPPED;
}

bool SoundDevice::HasGone() const {
  return !opened_->isOpening && !Runs();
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
  state.started = Clock::UnscaledNow();
  for (SoundDevice* device : state.devices) device->opened_->id = 0;  // closed with it
  SoundThread::Do([] {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    Begin();
  });
}

}  // namespace engine
