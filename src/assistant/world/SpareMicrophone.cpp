/*
 * Decides anew in each frame whether the streamer beside it records: only while a voice chat
 * exists, its local audio is unmuted and it streams to no channel. Disabling it stops the
 * recording.
 */
#include "assistant/world/SpareMicrophone.h"

#include "engine/scene/SceneObject.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::assistant::world {

void SpareMicrophone::EachFrame() {
  const auto* voice = voice::AgoraMainBehaviour::instance.Get();
  const bool isNeeded =
      voice && !voice->IsLocalAudioMuted() && !voice->IsStreamingAudioToAnyChannel();
  Owner().Need<MicAudioStreamer>().EnableMicrophone(isNeeded);
}

void SpareMicrophone::WhenDisabled() {
  if (auto* streamer = Owner().Get<MicAudioStreamer>()) streamer->EnableMicrophone(false);
}

}  // namespace zevrin::assistant::world
