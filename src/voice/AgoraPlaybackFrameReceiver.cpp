/*
 * While enabled, this hands every remote frame that has samples to the wired events, as floats, as
 * 16-bit PCM or as both, whatever its channel or speaker.
 */
#include "voice/AgoraPlaybackFrameReceiver.h"

#include "engine/media/PcmEncoder.h"

namespace zevrin::voice {

void AgoraPlaybackFrameReceiver::WhenEnabled() {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Add(this, &AgoraPlaybackFrameReceiver::Receive);
}

void AgoraPlaybackFrameReceiver::WhenDisabled() {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Remove(this, &AgoraPlaybackFrameReceiver::Receive);
}

void AgoraPlaybackFrameReceiver::Receive(std::string, std::uint32_t, AgoraVADAudioFrame frame) {
  if (frame.floatBuffer.empty()) return;
  if (invokeFloatEvent) OnFloat16BufferReceived.Raise(frame.floatBuffer);
  // Encoding costs work, so it is done only when bytes are wanted.
  if (invokeByteEvent) {
    OnPCM16BufferReceived.Raise(engine::PcmEncoder::Encode(frame.floatBuffer));
  }
}

}  // namespace zevrin::voice
