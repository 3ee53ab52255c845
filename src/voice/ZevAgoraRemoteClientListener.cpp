/*
 * Hooks on to the analyzer of one remote client while enabled, and passes its events on as its
 * own. Channel and user are read only on enabling, so a change to them takes effect the next time.
 */
#include "voice/ZevAgoraRemoteClientListener.h"

#include "engine/core/Console.h"
#include "voice/ZevAgoraRemoteClient.h"

namespace zevrin::voice {

void ZevAgoraRemoteClientListener::WhenEnabled() {
  if (channelID.empty() || uid == 0) {
    return engine::LogWarning(
        "[ZevAgoraRemoteClientListener] ChannelID or UID not set before OnEnable.", this);
  }
  const auto* client = ZevAgoraRemoteClient::Find(channelID, uid);
  if (client) analyzer_ = client->waveformAnalyzer;
  if (!analyzer_) return;
  analyzer_->VoiceActivityDetected.Add(this, &ZevAgoraRemoteClientListener::TellVoice);
  analyzer_->onWaveformUpdated.Add(this, &ZevAgoraRemoteClientListener::TellWaveform);
}

void ZevAgoraRemoteClientListener::WhenDisabled() {
  // Null if enabling found no client or no analyzer; then nothing was added.
  if (!analyzer_) return;
  analyzer_->VoiceActivityDetected.Remove(this, &ZevAgoraRemoteClientListener::TellVoice);
  analyzer_->onWaveformUpdated.Remove(this, &ZevAgoraRemoteClientListener::TellWaveform);
  analyzer_ = nullptr;
}

}  // namespace zevrin::voice
