/*
 * Feeds one shared track controller from two sides: a tap on the audio source, set up once a
 * controller is found, and PCM passed in by callers. Both ask RegisterAsSender first and drop
 * their data when it says no.
 */
#include "voice/AudioSourceSender.h"

#include "engine/core/Console.h"
#include "engine/media/AudioOutput.h"
#include "engine/scene/SceneObject.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

void AudioSourceSender::WhenEnabled() {
  StartRoutine(FindController());
}

engine::Routine AudioSourceSender::FindController() {
  while (!AgoraMainBehaviour::instance) co_await engine::NextFrame();
  if (!customAudioTrackController) {
    customAudioTrackController = AgoraMainBehaviour::instance->customAudioTrackController;
  }
  if (!customAudioTrackController) {
    engine::LogError("[AudioSourceSender] AgoraCustomAudioTrackController not found on " +
                         Owner().name + " or on AgoraMainBehaviour",
                     this);
  } else if (IsActiveAndEnabled()) {
    // The component may have been disabled during the wait, and a tap made now would come after
    // WhenDisabled had cleared it.
    Tap();
  }
}

void AudioSourceSender::Tap() {
  const auto* source = Owner().Get<engine::AudioSource>();
  if (!useAudioFilter || !source) return;
  auto* controller = customAudioTrackController.Get();
  // The thread that mixes may call once more after the controller has gone.
  tap_ = {*source,
          [memory = engine::Hold(controller), controller, self = engine::Ref<engine::Object>(this),
           isOfSpace = isOfSpace](std::span<float> samples, int channels) {
            // Asked anew for each block. isOfSpace was copied when the tap was made, so a change
            // to it counts here only after enabling again.
            if (!controller->RegisterAsSender(self, isOfSpace)) return;
            controller->SendSamples({samples.begin(), samples.end()},
                                    engine::AudioOutput::SampleRate(), channels);
          }};
}

void AudioSourceSender::SendPCMAudio(const std::string& data, int dataSampleRate, int channels) {
  auto* controller = customAudioTrackController.Get();
  if (!controller || !controller->RegisterAsSender(this, isOfSpace)) return;
  controller->SendPcmAudio(data, dataSampleRate, channels);
}

}  // namespace zevrin::voice
