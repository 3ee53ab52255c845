#include "assistant/world/ListeningAssistant.h"

#include <algorithm>

#include "assistant/AssistantServer.h"
#include "assistant/ZevAIController.h"
#include "assistant/world/ZevAIAgoraCommutator.h"
#include "engine/scene/SceneObject.h"
#include "voice/AudioSourceSender.h"

namespace zevrin::assistant::world {

using engine::SceneObject;

void ListeningAssistant::WhenEnabled() {
  writing_.Stop();  // it outlives being switched off
  writing_ = StartRoutine(KeepWriting());
}

void ListeningAssistant::WhenStarted() {
  constexpr int kOthers = 3;  // who are written down at a time, beside the one whom he hears
  ears_ = &SceneObject::Make("Ears", &GetTransform());
  ears_->SetActive(false);  // until they know whose they are
  ears_->Add<ZevAIController>().aIRealtimeProxy = this;
  auto& commutator = ears_->Add<ZevAIAgoraCommutator>();
  commutator.realtimeAPI = this;
  commutator.SetEnabled(false);  // until there is somebody to tell
  onConnected.Add(this, &ListeningAssistant::Listen);
  for (int i = 0; i < kOthers && !AssistantServer::Current().realtimeAddress.empty(); ++i) {
    auto& writer = SceneObject::Make("Writer", &ears_->GetTransform()).Add<OpenAIRealtimeAPI>();
    writer.sessionType = RealtimeSessionType::Transcription;
    commutator.transcriptionAPIs.emplace_back(&writer);
  }
  // Nobody tells the player's own voice as those of others are told.
  auto& ownVoice = ears_->Add<voice::WaveformAnalyzer>();
  auto& microphone = ears_->Add<voice::AgoraMicrophone>();
  ownVoice.SetSampleRate(microphone.outputSampleRate);
  microphone.convertToFloat = true;
  microphone.OnFloat16BufferReceived.Add(&ownVoice,
                                         &voice::WaveformAnalyzer::OnAudioFilterReadSingleChannel);
  commutator.ownVoice = &ownVoice;
  auto& voice = ears_->Add<voice::AudioSourceSender>();
  voice.useAudioFilter = false;
  voice.isOfSpace = true;
  onAudioDataStream.Add(&voice, &voice::AudioSourceSender::SendPCMAudio);
  ears_->SetActive(true);
}

void ListeningAssistant::Listen() {
  if (ears_) ears_->Get<ZevAIAgoraCommutator>()->SetEnabled(true);
}

/// Services end long sessions, and those who write down make no new ones by themselves.
engine::Routine ListeningAssistant::KeepWriting() {
  constexpr double kShortestPause = 5, kLongestPause = 160;  // seconds
  for (double pause = kShortestPause;;) {
    co_await engine::RealDelay(pause);
    bool isAnyAway = false;
    for (const auto& writer : ears_->Get<ZevAIAgoraCommutator>()->transcriptionAPIs) {
      if (!writer->HasEnded()) continue;
      isAnyAway = true;
      writer->SetEnabled(false);
      writer->SetEnabled(true);
    }
    pause = isAnyAway ? std::min(2 * pause, kLongestPause) : kShortestPause;
  }
}

void ListeningAssistant::WhenDestroyed() {
  if (ears_) engine::Destroy(ears_.Get());
}

}  // namespace zevrin::assistant::world
