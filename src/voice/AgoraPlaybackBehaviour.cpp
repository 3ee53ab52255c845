#include "voice/AgoraPlaybackBehaviour.h"

#include "engine/media/PcmEncoder.h"

namespace zevrin::voice {

void AgoraPlaybackBehaviour::WhenEnabled() {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Add(this, &AgoraPlaybackBehaviour::Receive);
}

void AgoraPlaybackBehaviour::WhenDisabled() {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Remove(this, &AgoraPlaybackBehaviour::Receive);
}

// His own channel has his number as its name.
void AgoraPlaybackBehaviour::Receive(std::string channel, std::uint32_t uid,
                                     AgoraVADAudioFrame frame) {
  if (channel != channelID || std::to_string(uid) != channelID) return;
  onReceivedVADAudioFrame.Raise(channel, uid, frame);
  if (frame.floatBuffer.empty()) return;
  if (streamingAudioSource) {
    streamingAudioSource->PlayPcm(engine::PcmEncoder::Encode(frame.floatBuffer), frame.sampleRate);
  }
  onVoiceDataAvailable.Raise(std::move(frame.floatBuffer), frame.channels);
}

}  // namespace zevrin::voice
