/*
 * Downloads a sound into an audio source and raises events around its playing. WhenEnabled starts
 * DownloadAudio, which reads the clip and calls PlayWithEvents if playWhenDownloaded is set.
 * PlayWhenReady either plays at once or sets that flag, depending on downloadComplete.
 * AudioSourceExt is separate and plays single sounds on copies of its object.
 */
#include "ui/media/LoadAudio.h"

#include "engine/core/Console.h"
#include "engine/media/Downloads.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/web/Address.h"

namespace zevrin::ui::media {

using namespace engine;

Task<std::shared_ptr<OwnedClip>> ReadOwnedClip(WebRequest request) {
  const auto reading = ReadAudioClip(request);
  co_await reading;
  co_return std::make_shared<OwnedClip>(reading.Result());
}

void LoadAudio::WhenEnabled() {
  if (!audioSource) audioSource = Owner().Get<AudioSource>();
  if (!url.empty()) StartRoutine(DownloadAudio(url));
  if (audioSource->clip) PlayWithEvents();
}

Routine LoadAudio::DownloadAudio(std::string address) {
  const std::string shown(WithoutQuery(address));
  LogInfo("[LoadAudio] DownloadAudio " + shown);
  downloadComplete = false;
  WebRequest request("GET", address);
  request.Send();
  const auto reading = ReadOwnedClip(request);
  co_await reading;
  if (AudioClip* clip = reading.Result()->Get()) {
    LogInfo(
        Format("[LoadAudio] Audio clip downloaded from {0}. Length {1}s", shown, clip->Length()));
    // The source gets the new clip before clip_ is replaced, since that may release the old one,
    // which the source would otherwise still hold.
    audioSource->clip = clip;
    clip_ = reading.Result();
    loadedUrl = address;
    onDownloaded.Raise();
    if (playWhenDownloaded) PlayWithEvents();
  } else {
    LogError(
        "[LoadAudio] " + (request.Error().empty() ? "The answer is no sound" : request.Error()),
        this);
  }
  downloadComplete = true;
}

void LoadAudio::PlayWithEvents() {
  if (!audioSource || !audioSource->clip) {
    LogError("[LoadAudio] No audio clip to play", this);
    return;
  }
  audioSource->Play();
  // Timed by the clip's length alone, so neither pitch nor stopping moves the event.
  CallLater(&LoadAudio::OnPlayFinished, audioSource->clip->Length());
  onStartPlaying.Raise();
}

void LoadAudio::PlayWhenReady() {
  if (downloadComplete) {
    PlayWithEvents();
  } else {
    playWhenDownloaded = true;
  }
}

void LoadAudio::OnPlayFinished() {
  LogInfo("[LoadAudio] Audio clip finished playing");
  onPlayFinished.Raise();
}

void AudioSourceExt::PlayOneShotInstance(Ref<AudioClip> clip) {
  const Ref<AudioSource> original = Owner().Get<AudioSource>();
  constexpr float kSlowest = 0.01f;
  // At pitch 2 a clip of 3 seconds lasts 1.5. The absolute value serves negative pitches, and the
  // lower bound avoids dividing by zero: pitch 0 gives 300 seconds.
  const float seconds = clip->Length() / std::max(std::abs(original->pitch), kSlowest);
  SceneObject& copy = Copy(Owner(), GetTransform().Parent());
  copy.Need<AudioSource>().PlayOneShot(clip);
  Destroy(&copy, seconds);
}

}  // namespace zevrin::ui::media
