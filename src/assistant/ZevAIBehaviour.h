#pragma once
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "assistant/EngineToolInfo.h"
#include "engine/media/AudioSource.h"
#include "engine/web/WebSocket.h"

namespace zevrin::assistant {

/// A conversation with the assistant: sends what the user says and writes, plays the answers, and
/// lets the assistant use tools of the scene. Sound is 16-bit PCM of one channel, 24000 samples a
/// second. What goes over the web socket is told in docs/assistant.md.
class ZevAIBehaviour : public engine::Component {
 public:
  engine::Ref<engine::StreamingAudioSource> streamingSource;
  int audioResponseSampleRate = 24000;
  std::vector<EngineToolInfo> toolInfos;

  engine::Event<> onConnected, onDisconnected;
  engine::Event<> onRefused;  // behind onDisconnected: signing in would help
  engine::Event<std::string> onError;
  engine::Event<std::string> onLogTextChanged;
  engine::Event<> onAISpeaking, onAIStoppedSpeaking;
  engine::Event<std::string, int, int> onAudioDataStream;  // what is played: PCM, rate, channels

  /// Leaves the present conversation, without a word to anybody, and begins another. An attempt
  /// that fails raises onError and onDisconnected.
  void ConnectToBackend(const std::string& wsUrl);
  void DisconnectFromBackend();
  /// None before the first connection and after DisconnectFromBackend().
  const engine::WebSocket* backendWs() const { return backendWs_.get(); }

  /// The next piece of what the user says. The assistant notices by itself when he begins and ends.
  void SendAudioMessage(const std::string& pcm16);
  void AllowSendingAudio(bool allow);

  /// A sentence of the user, to be answered now or just to be known.
  void SendTextMessage(const std::string& textMessage);
  void AddTextMessageToContext(const std::string& textMessage);
  void SendTextMessageFromOtherPlayer(const std::string& textMessage,
                                      const std::string& playerName);
  /// What the application has to say.
  void SendSystemMessage(const std::string& systemMessage);
  void SendSystemMessageAndCreateResponse(const std::string& systemMessage);
  void SendSpeakerChangedMessage(const std::string& speakerId);
  void CreateResponse();

  /// Adds to what the assistant says.
  void PlayAudioDelta(const std::string& base64);
  void AppendAudioBuffer(std::string pcm16);
  /// Drops what it has yet to say.
  void StopAudioResponseStreaming();

  /// The conversation in words.
  const std::string& logText() const { return logText_; }
  /// Forgets the oldest words when it grows too long to be shown.
  void AppendLogText(const std::string& messageAppend);
  void ClearLogText() { SetLogText(""); }

  const std::string& inputAudioTranscript() const { return inputAudioTranscript_; }
  bool isPlayerSpeaking() const { return isPlayerSpeaking_; }
  bool isAISpeaking() const { return isAISpeaking_; }      // sound
  bool isAIResponding() const { return isAIResponding_; }  // words

  /// Tells the assistant what it may do. This happens by itself with each new connection.
  void SendTools(const std::vector<EngineToolInfo>& tools);
  /// Does what a message of the assistant asks for, and tells it what came of it. It hears nothing
  /// when that fails.
  void HandleToolsCall(const std::string& toolCallJSON);
  void DebugLogEngineToolsAsJSON() const;

  // What goes over the web socket.

  struct ErrorObj {
    std::string message;
  };
  struct BackendMessage {
    std::string type, message, delta, tool_name;
    std::map<std::string, engine::Json> arguments;
    std::string call_id;
    ErrorObj error;
  };
  struct InputAudioBufferAppend {
    std::string type = "input_audio_buffer.append";
    std::string audio;
  };
  struct InputTextContent {
    std::string type = "input_text";
    std::string text;
  };
  struct MessageItem {
    std::string type = "message";
    std::string role;
    std::vector<InputTextContent> content;
  };
  struct ConversationItemCreateMessage {
    std::string type = "conversation.item.create";
    MessageItem item;
  };
  struct Tool {
    std::string name, description;
    engine::Json parameters;
  };
  struct AddToolsEvent {
    std::string type = "client.add_tools";
    std::vector<Tool> tools;
  };
  struct ToolResult {
    bool success = false;
    std::string tool_name, message, error;
  };

  static std::vector<Tool> GetToolsFromEngineTools(const std::vector<EngineToolInfo>& tools);

 protected:
  void WhenCreated() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void WhenOpen();
  void WhenClosed(engine::WebSocketCode code);
  bool IsOpen() const;
  void Send(const std::string& message);
  void SendItem(const char* role, const std::string& text);
  void EndSentence();

  void Receive(const std::string& raw);
  void Handle(const BackendMessage& message, const std::string& raw);
  void LogEvent(const BackendMessage& message, const std::string& raw) const;
  void AddToAnswer(const std::string& words);
  void ShowItem(const std::string& raw);
  void LogToolResults(const std::string& results) const;

  void PlayNext(double elapsed);
  void SetLogText(const std::string& text);
  void SetAISpeaking(bool isSpeaking);

  std::unique_ptr<engine::WebSocket> backendWs_;
  bool allowSendingAudio_ = true;
  bool isCutOff_ = false;             // the line was lost: what is said next belongs to the same
  bool errorHappened_ = false;        // that audio can't be sent has been logged
  std::optional<double> lastSaidAt_;  // unscaled time; none once silence has followed

  std::string logText_, inputAudioTranscript_;
  bool isPlayerSpeaking_ = false, isAISpeaking_ = false, isAIResponding_ = false;

  std::deque<std::string> audioBufferQueue_;  // of whole samples
  std::string halfSample_;                    // whose other half is to come
  double bufferedAudioSeconds_ = 0;  // handed over and, as far as can be told, not heard yet
  double audioUpdateTimestamp_ = 0;
};
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::ErrorObj, (), (message))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::BackendMessage, (),
                      (type, message, delta, tool_name, arguments, call_id, error))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::InputAudioBufferAppend, (), (type, audio))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::InputTextContent, (), (type, text))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::MessageItem, (), (type, role, content))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::ConversationItemCreateMessage, (), (type, item))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::Tool, (), (name, description, parameters))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::AddToolsEvent, (), (type, tools))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour::ToolResult, (), (success, tool_name, message, error))
BOOST_DESCRIBE_STRUCT(ZevAIBehaviour, (),
                      (streamingSource, audioResponseSampleRate, toolInfos, onConnected,
                       onDisconnected, onRefused, onError, onLogTextChanged, onAISpeaking,
                       onAIStoppedSpeaking, onAudioDataStream, ConnectToBackend,
                       DisconnectFromBackend, SendAudioMessage, AllowSendingAudio, SendTextMessage,
                       AddTextMessageToContext, SendTextMessageFromOtherPlayer, SendSystemMessage,
                       SendSystemMessageAndCreateResponse, SendSpeakerChangedMessage,
                       CreateResponse, StopAudioResponseStreaming, AppendLogText, ClearLogText,
                       DebugLogEngineToolsAsJSON))

}  // namespace zevrin::assistant
