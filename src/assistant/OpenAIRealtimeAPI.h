#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <optional>
#include <string>

#include "engine/json/Json.h"
#include "engine/scene/Component.h"
#include "engine/web/WebSocket.h"

namespace zevrin::assistant {

enum class RealtimeSessionType { Transcription, RealtimeAI };
BOOST_DESCRIBE_ENUM(RealtimeSessionType, Transcription, RealtimeAI)

// On the wire, models have these names with "-" for "_".
enum class OpenAIReasoningModel { gpt_realtime, gpt_4o_realtime_preview_2024_12_17 };
BOOST_DESCRIBE_ENUM(OpenAIReasoningModel, gpt_realtime, gpt_4o_realtime_preview_2024_12_17)
enum class OpenAITranscriptionModel {
  whisper_1,
  gpt_4o_mini_transcribe,
  gpt_4o_transcribe,
  gpt_4o_transcribe_latest
};
BOOST_DESCRIBE_ENUM(OpenAITranscriptionModel, whisper_1, gpt_4o_mini_transcribe, gpt_4o_transcribe,
                    gpt_4o_transcribe_latest)

/// A session with the realtime service that the AssistantServer names, while this is switched on:
/// one that writes down what it is given to hear, or one that answers. A lost connection stays lost
/// until it is switched on again. Sound is 16-bit PCM of one channel, 24000 samples a second.
class OpenAIRealtimeAPI : public engine::Component {
 public:
  struct SessionDetails {
    std::string id, type;
  };

  std::string clientApiKey;  // a secret; empty: the AssistantServer's
  RealtimeSessionType sessionType = RealtimeSessionType::RealtimeAI;
  OpenAIReasoningModel reasoningModel = OpenAIReasoningModel::gpt_realtime;
  OpenAITranscriptionModel transcriptionModel = OpenAITranscriptionModel::whisper_1;
  std::string agentInstructions = "You are a helpful AI assistant.";
  bool debugLog = false;

  engine::Event<std::string> OnInputAudioTranscriptionCompletedEvent;  // what it has heard
  engine::Event<std::string> OnOutputAudioTranscriptionDoneEvent;      // what it has said
  engine::Event<std::string> OnErrorEvent;

  /// Once there is a key. Scenes can't call this: it would let them choose who gets the key.
  void ConnectToBackend(const std::string& url);
  const std::string& realtimeURL() const { return realtimeURL_; }
  /// Then it stays away until this is enabled anew.
  bool HasEnded() const;
  /// None until the service has told it.
  std::optional<std::string> sessionId() const;

  void SendAudioMessage(const std::string& pcm16);
  void SendBase64AudioMessage(const std::string& base64);
  /// Asks for the words of what was sent since the last time, if that is anything.
  void SendAudioMessageCommit();

  void SendSessionUpdate(const std::string& instructions);
  void SendTranscriptionSessionUpdate(const std::string& model);
  void SendResponseCreate(bool text, bool audio);
  void SendClientEvent(const engine::Json& event);

  void HandleMessage(const std::string& text);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  const std::string& Key() const;
  engine::Routine ConnectOnceThereIsAKey();
  bool IsOpen() const;
  void Send(const engine::Json& event);
  void Debug(const std::string& line) const;

  void Handle(const std::string& type, const engine::Json& message, const std::string& text);
  bool TakeSession(const engine::Json& message, const std::string& what);
  void SetUpSession();

  std::string realtimeURL_;
  engine::RunningRoutine connecting_;
  std::unique_ptr<engine::WebSocket> backendWs_;
  std::optional<SessionDetails> sessionDetails_;
  std::size_t sentBufferLength_ = 0;  // characters of Base64 since the last commit
  bool errorHappened_ = false;        // that a commit can't be sent has been logged
};
BOOST_DESCRIBE_STRUCT(OpenAIRealtimeAPI, (),
                      (clientApiKey, sessionType, reasoningModel, transcriptionModel,
                       agentInstructions, debugLog, OnInputAudioTranscriptionCompletedEvent,
                       OnOutputAudioTranscriptionDoneEvent, OnErrorEvent, SendAudioMessage,
                       SendBase64AudioMessage, SendAudioMessageCommit, SendSessionUpdate,
                       SendTranscriptionSessionUpdate, SendResponseCreate))

}  // namespace zevrin::assistant
