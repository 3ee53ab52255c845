/*
 * Applies a scene's frame rate, speaker mode and volume to the application, the audio output and
 * the object's audio source.
 */
#include "ui/utility/OutputSettings.h"

#include "engine/core/Console.h"
#include "engine/media/AudioSource.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::utility {

using engine::Application, engine::AudioOutput, engine::AudioSource, engine::ToText;

void FPSLimit::WhenEnabled() {
  // The rate is the whole application's, shared with FPS60: whichever sets it last wins.
  Application::SetFrameRate(limit);
}

void FPS60::WhenCreated() {
  if (engine::Device::IsMobile()) Application::SetFrameRate(300);
}

void AudioSettingsBehaviour::ApplySettings() {
  // Logged before the change, so that it shows the old mode beside the wanted one.
  engine::LogInfo(
      "[AudioSettingsBehaviour] Current Speaker Mode: " + ToText(AudioOutput::GetSpeakerMode()) +
          ", Desired Speaker Mode: " + ToText(speakerMode),
      this);
  AudioOutput::SetSpeakerMode(speakerMode);
}

void VolumeMod::SetVolume(float volume) {
  // With a modificator of 0.5, a volume of 0.8 becomes 0.4.
  engine::Ref<AudioSource>(Owner().Get<AudioSource>())->volume = modificator * volume;
}

}  // namespace zevrin::ui::utility
