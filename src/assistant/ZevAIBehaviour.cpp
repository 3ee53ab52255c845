/*
 * Runs a spoken and written conversation with an assistant over a WebSocket, and lets it call
 * methods in the scene. Once the socket opens, the tools are declared; then Receive parses
 * messages and Handle sends them on to the voice, the log text or the tools. Sound that arrives
 * waits in audioBufferQueue_, from which EachFrame feeds the source a little ahead of time, so
 * that it can be silenced when the player starts to speak. What is sent while the socket isn't
 * open is dropped, not queued.
 */
#include "assistant/ZevAIBehaviour.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "assistant/AssistantServer.h"
#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Foreign.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"

namespace zevrin::assistant {

using engine::Json, engine::LogError, engine::LogInfo, engine::LogWarning;
using engine::WebSocketCode, engine::WebSocketState;

namespace {

// Items that are added to the conversation don't get an answer by themselves; this asks for one.
constexpr auto kCreateResponse = R"({"type":"response.create"})";

// Messages that are logged as they came, whatever else they do, and those that mean nothing here.
constexpr std::string_view kLogged[] = {
    "response.audio_transcript.done",
    "response.audio.done",
    "response.created",
    "response.done",
    "response.output_item.added",
    "response.output_item.done",
    "response.content_part.added",
    "response.content_part.done",
    "input_audio_buffer.speech_started",
    "input_audio_buffer.speech_stopped",
    "audio_buffer.committed",
    "conversation.item.added",
    "conversation.item.created",
    "conversation.item.input_audio_transcription.completed",
};
// Receive drops these before the strict reading, so their fields needn't fit BackendMessage.
constexpr std::string_view kIgnoredTypes[] = {
    "response.function_call_arguments.delta",
    "response.function_call_arguments.done",
    "rate_limits.updated",
    "backend.guest_id_assigned",
};

/// Takes no message in which something is of another kind than it should be.
class StrictReader : public engine::JsonReader {
  // Throwing from within FromJson means that Read never returns a half-filled record.
  void WhenProblem(const std::string& text) override { throw std::invalid_argument(text); }
};

template <class Record>
Record Read(const Json& json) {
  StrictReader reader;
  Record record;
  engine::FromJson(json, record, reader);
  return record;
}

template <class Record>
std::string Write(const Record& record) {
  return engine::WriteJson(engine::ToJson(record));
}

/// As the person writes numbers, for it may be read out to him. None when the method has returned
/// nothing.
Json ResultText(const engine::Value& result) {
  using Kind = engine::Value::Kind;
  // A text that is empty stays "", any other empty result becomes null. Only real numbers get the
  // person's decimal sign: 2.5 becomes "2,5" where that is a comma, while a returned text "2.5"
  // stays as it is.
  const std::string text = result.ToText();
  if (text.empty() && result.GetKind() != Kind::Text) return nullptr;
  const bool isReal = result.GetKind() == Kind::Real;
  return isReal ? engine::Replace(text, ".", engine::Culture::Current().point) : text;
}

}  // namespace

// The connection.

void ZevAIBehaviour::ConnectToBackend(const std::string& wsUrl) {
  // It may hear what people say, so a space doesn't choose who else does.
  if (engine::Foreign::Is(*this) && !wsUrl.starts_with(AssistantServer::Current().address + '/')) {
    // The slash after the address matters: without it a longer host name that begins the same
    // would pass. Listeners get an error and onDisconnected, and a connection that exists stays
    // untouched.
    onError.Raise("A space's assistant connects to the world's own service only");
    return onDisconnected.Raise();
  }
  engine::WebSocketListener listener;
  // The listeners hold a plain this, so the socket must not outlive the component that owns it.
  listener.opened = [this] { WhenOpen(); };
  listener.received = [this](const engine::WebSocketMessage& message) { Receive(message.data); };
  listener.failed = [this](engine::WebSocketFault, const std::string& text) {
    LogInfo("[ZevAIBehaviour] WebSocket error: " + text);
    onError.Raise(text);
  };
  listener.closed = [this](WebSocketCode code, const std::string&) { WhenClosed(code); };
  backendWs_ = std::make_unique<engine::WebSocket>(wsUrl, std::move(listener));
}

void ZevAIBehaviour::DisconnectFromBackend() {
  // This end is wanted, so the next conversation starts with an empty log text.
  isCutOff_ = false;
  if (!backendWs_) return;
  // By then there may be another connection.
  const auto forget = [self = engine::Ref(this), socket = backendWs_.get()] {
    if (self && self->backendWs_.get() == socket) self->backendWs_.reset();
  };
  // Resetting backendWs_ at once would destroy the socket in the middle of closing.
  backendWs_->Close().WhenDone(forget);
}

void ZevAIBehaviour::WhenOpen() {
  LogInfo("[ZevAIBehaviour] Connected to backend proxy! State: " + ToText(backendWs_->State()));
  // Whatever the last conversation has left unfinished stays so.
  isPlayerSpeaking_ = isAIResponding_ = false;
  inputAudioTranscript_.clear();
  lastSaidAt_.reset();
  // An odd octet from the old stream would shift every sample of the new one.
  halfSample_.clear();
  onConnected.Raise();
  // After a cut the text stays and the conversation reads on; otherwise it starts anew. The flag
  // is taken back in the same step.
  if (!std::exchange(isCutOff_, false)) ClearLogText();
  SendTools(toolInfos);
}

void ZevAIBehaviour::WhenClosed(WebSocketCode code) {
  const std::string name = ToText(code);
  LogInfo("[ZevAIBehaviour] WebSocket closed. Code: " + name);
  onDisconnected.Raise();
  // A normal end stops here. Any other marks the connection as cut, which WhenOpen reads later,
  // and ends in onError; a refusal by policy raises onRefused before that.
  if (code == WebSocketCode::Normal) return;
  isCutOff_ = true;
  if (code == WebSocketCode::PolicyViolation) onRefused.Raise();
  LogWarning("[ZevAIBehaviour] WebSocket closed with error code: " + name);
  onError.Raise("WebSocket closed with error code: " + name);
}

bool ZevAIBehaviour::IsOpen() const {
  return backendWs_ && backendWs_->State() == WebSocketState::Open;
}

void ZevAIBehaviour::Send(const std::string& message) {
  if (!IsOpen()) return LogError("[ZevAIBehaviour] WebSocket not connected.");
  backendWs_->Send(message).Forget();
}

// What is said to the assistant.

void ZevAIBehaviour::SendAudioMessage(const std::string& pcm16) {
  // Comes before lastSaidAt_ is set, so muting counts as silence and lets EndSentence finish the
  // sentence.
  if (!allowSendingAudio_) {
    return LogInfo("[ZevAIBehaviour] Audio sending is muted, not sending audio data.");
  }
  if (pcm16.empty()) {
    return LogWarning("[ZevAIBehaviour] PCM16 buffer is null or empty, cannot send audio data.");
  }
  if (IsOpen()) {
    // One error line is enough for a broken connection, as sound may come many times a second; the
    // next block that finds it open arms the line again.
    errorHappened_ = false;
    Send(Write(InputAudioBufferAppend{.audio = engine::ToBase64(pcm16)}));
    lastSaidAt_ = engine::Clock::UnscaledNow();
  } else if (!std::exchange(errorHappened_, true)) {
    LogError("[ZevAIBehaviour] WebSocket not connected, cannot send audio data.");
  }
}

/// The assistant knows the end of a sentence by the silence behind it, and a microphone that is
/// switched off sends none.
void ZevAIBehaviour::EndSentence() {
  constexpr double kGap = 0.5;                  // seconds without any sound
  constexpr std::size_t kSilence = 24'000 * 2;  // octets: a second
  // With the last sound at 10.0 this goes on at 10.5; every block sent before then moves the time
  // on.
  if (!lastSaidAt_ || engine::Clock::UnscaledNow() < *lastSaidAt_ + kGap) return;
  // One second of silence per sentence: until new sound is sent, nothing follows.
  lastSaidAt_.reset();
  if (!IsOpen()) return;
  Send(Write(InputAudioBufferAppend{.audio = engine::ToBase64(std::string(kSilence, '\0'))}));
}

void ZevAIBehaviour::AllowSendingAudio(bool allow) {
  allowSendingAudio_ = allow;
  LogInfo("[ZevAIBehaviour] Audio input allowed: " + engine::ToText(allow));
}

void ZevAIBehaviour::SendItem(const char* role, const std::string& text) {
  Send(Write(ConversationItemCreateMessage{.item = {.role = role, .content = {{.text = text}}}}));
}

void ZevAIBehaviour::AddTextMessageToContext(const std::string& textMessage) {
  if (!backendWs_) {
    return LogWarning("[ZevAIBehaviour] Cannot send message, WebSocket is not connected.");
  }
  if (!IsOpen()) {
    return LogWarning("[ZevAIBehaviour] WebSocket is not open, cannot send message.");
  }
  LogInfo("[ZevAIBehaviour] Sending message: " + textMessage);
  SendItem("user", textMessage);
}

void ZevAIBehaviour::SendTextMessage(const std::string& textMessage) {
  if (textMessage.empty()) return;
  AddTextMessageToContext(textMessage);
  CreateResponse();
}

void ZevAIBehaviour::SendTextMessageFromOtherPlayer(const std::string& textMessage,
                                                    const std::string& playerName) {
  // Sent in the role of the user, so only the bracketed words in front tell the assistant that
  // someone else spoke. No answer is asked for.
  AddTextMessageToContext("[You overheard a message from the background stream '" + playerName +
                          "']: " + textMessage);
}

void ZevAIBehaviour::SendSystemMessage(const std::string& systemMessage) {
  if (!IsOpen()) {
    return LogWarning("[ZevAIBehaviour] Cannot send system message, WebSocket is not connected.");
  }
  LogInfo("[ZevAIBehaviour] Sending system message: " + systemMessage);
  SendItem("system", systemMessage);
}

void ZevAIBehaviour::SendSystemMessageAndCreateResponse(const std::string& systemMessage) {
  SendSystemMessage(systemMessage);
  LogInfo(engine::Format("[ZevAIBehaviour] Sending to backend: {0}", kCreateResponse));
  CreateResponse();
}

void ZevAIBehaviour::SendSpeakerChangedMessage(const std::string& speakerId) {
  SendSystemMessage(speakerId.empty() ? "The current speaker ID is null or empty."
                                      : "The current speaker ID has changed to " + speakerId +
                                            ". Respond accordingly.");
}

void ZevAIBehaviour::CreateResponse() {
  Send(kCreateResponse);
}

// What the assistant says.

void ZevAIBehaviour::Receive(const std::string& raw) {
  // Messages can still come in while the socket closes after the component was switched off.
  if (!IsActiveAndEnabled()) return;
  BackendMessage message;
  try {
    const Json json = engine::ParseJson(raw);
    if (json.IsNull()) return LogWarning("[ZevAIBehaviour] null backend message");
    if (std::ranges::count(kIgnoredTypes, json["type"].Text()) > 0) return;  // whatever it holds
    message = Read<BackendMessage>(json);
  } catch (const std::exception&) {
    return LogError("[ZevAIBehaviour] Failed to parse backend message: " + raw);
  }
  // Outside the try, so that a failure in handling isn't logged as a failure to parse.
  Handle(message, raw);
}

void ZevAIBehaviour::Handle(const BackendMessage& message, const std::string& raw) {
  const std::string& type = message.type;
  // Being logged doesn't end the handling: the branches below still run, and the flag keeps
  // LogEvent from writing a second line.
  const bool isLogged = std::ranges::count(kLogged, type) > 0;
  if (isLogged) {
    const char* separator = type == "input_audio_buffer.speech_started" ? ", " : ". ";
    LogInfo("[ZevAIBehaviour] Event: " + type + separator + "RawMsg: " + raw);
  }

  if (type == "response.audio.delta") {
    // Decoded even when it is thrown away next, since halfSample_ has to follow the stream.
    PlayAudioDelta(message.delta);
    if (!isPlayerSpeaking_) return;
    LogWarning("[ZevAIBehaviour] Player is speaking. Ignoring audio delta.");
    audioBufferQueue_.clear();  // the next piece may begin with the rest of a sample all the same
  } else if (type == "response.created") {
    // A new answer begins on a whole sample, so an octet left from the last one is dropped.
    halfSample_.clear();
  } else if (type == "response.audio_transcript.delta") {
    AddToAnswer(message.delta);
  } else if (type == "response.audio_transcript.done") {
    isAIResponding_ = false;
    AppendLogText("\n");
  } else if (type == "input_audio_buffer.speech_started") {
    // From here until speech_stopped, sound that still arrives is dropped; what is queued or
    // playing is cleared at once.
    isPlayerSpeaking_ = true;
    StopAudioResponseStreaming();
  } else if (type == "input_audio_buffer.speech_stopped") {
    isPlayerSpeaking_ = false;
  } else if (type == "conversation.item.input_audio_transcription.delta") {
    inputAudioTranscript_ += message.delta;
  } else if (type == "conversation.item.input_audio_transcription.completed") {
    // Shown in one go when complete, and emptied for the next sentence.
    AppendLogText("\n [YOU (AUDIO TRANSCRIPT)] \n " + std::exchange(inputAudioTranscript_, "") +
                  "\n");
  } else if (type == "conversation.item.created") {
    ShowItem(raw);
  } else if (type == "frontend.tool_call") {
    HandleToolsCall(raw);
  } else if (type == "error") {
    LogError("[ZevAIBehaviour] Error: " + message.error.message);
    if (!message.error.message.empty()) AppendLogText("\n " + message.error.message + " \n");
  } else if (!isLogged) {
    LogEvent(message, raw);
  }
}

void ZevAIBehaviour::LogEvent(const BackendMessage& message, const std::string& raw) const {
  const std::string& type = message.type;
  if (type == "backend.ready") {
    LogInfo("[ZevAIBehaviour] Event: backend.ready (" + message.message + ")");
  } else if (type == "backend.tools_added") {
    LogInfo("[ZevAIBehaviour] Backend acknowledged frontend tools");
  } else if (type == "backend.tools_result") {
    LogToolResults(message.message);
  } else if (type == "backend.tools_error") {
    LogError("[ZevAIBehaviour] Backend tools error: " + message.message);
  } else {
    LogInfo("[ZevAIBehaviour] Event: " + type +
            (message.message.empty() ? " \nraw message:\n" + raw
                                     : " \nmsg.message:(" + message.message + ")"));
  }
}

void ZevAIBehaviour::AddToAnswer(const std::string& words) {
  if (words.empty()) return;
  // The heading comes once per answer: "Hel" and "lo" give the heading and then "Hello".
  if (!std::exchange(isAIResponding_, true)) AppendLogText("\n [AI] \n");
  AppendLogText(words);
}

void ZevAIBehaviour::ShowItem(const std::string& raw) {
  try {
    const auto message = Read<ConversationItemCreateMessage>(engine::ParseJson(raw));
    for (const auto& part : message.item.content) {
      // So what the player typed shows up when the service confirms it, not when it is sent.
      if (part.type == "input_text") AppendLogText("\n [YOU (TEXT)] \n " + part.text + " \n");
    }
  } catch (const std::exception& failure) {
    LogWarning(std::string("[ZevAIBehaviour] Failed to parse conversation.item.created: ") +
               failure.what() + ". RawMsg: " + raw);
  }
}

void ZevAIBehaviour::AppendLogText(const std::string& messageAppend) {
  constexpr std::size_t kLongest = 20'000;  // octets; with each word all of it is laid out anew
  // Works on a copy, because SetLogText compares the new text with logText_ to see if anything
  // changed.
  std::string text = logText_ + messageAppend;
  if (text.size() > kLongest) {
    // At 20005 octets the first five go, and more if the cut falls between the octets of one UTF-8
    // character.
    std::size_t from = text.size() - kLongest;
    while (from < text.size() && (text[from] & 0xC0) == 0x80) ++from;  // within a character
    text.erase(0, from);
  }
  SetLogText(text);
}

void ZevAIBehaviour::SetLogText(const std::string& text) {
  if (text == logText_) return;
  logText_ = text;
  onLogTextChanged.Raise(text);
}

// Its voice.

void ZevAIBehaviour::PlayAudioDelta(const std::string& base64) {
  const auto pcm16 = engine::FromBase64(base64);
  if (!pcm16) return LogWarning("[ZevAIBehaviour] An audio delta is no Base64");
  if (!pcm16->empty()) AppendAudioBuffer(*pcm16);
}

// A stream may arrive cut within a sample, or in pieces so long that nobody could interrupt them.
void ZevAIBehaviour::AppendAudioBuffer(std::string pcm16) {
  // The first octet of a sample may have come with the last delta: 5 octets queue 4 and keep 1,
  // and 3 more then make 4.
  pcm16.insert(0, std::exchange(halfSample_, ""));
  if (pcm16.size() % 2 != 0) {
    halfSample_ = pcm16.back();
    pcm16.pop_back();
  }
  // A tenth of a second: at 24000 samples a second 4800 octets, so 12000 octets become 4800, 4800
  // and 2400. At least one sample, or the loop would never move on.
  const std::size_t piece = 2 * std::max<std::size_t>(1, audioResponseSampleRate / 10);
  for (std::size_t at = 0; at < pcm16.size(); at += piece) {
    audioBufferQueue_.push_back(pcm16.substr(at, piece));
  }
}

void ZevAIBehaviour::StopAudioResponseStreaming() {
  // The queue goes even without a source, since onAudioDataStream is fed from it too.
  audioBufferQueue_.clear();
  if (!streamingSource) return;
  LogInfo("[ZevAIBehaviour] Stopping response audio playback by clearing buffer.");
  streamingSource->Clear();
}

void ZevAIBehaviour::WhenCreated() {
  audioUpdateTimestamp_ = engine::Clock::UnscaledNow();
}

void ZevAIBehaviour::WhenDisabled() {
  StopAudioResponseStreaming();
  DisconnectFromBackend();
}

void ZevAIBehaviour::EachFrame() {
  EndSentence();
  constexpr double kAhead = 0.2;  // seconds that the source has in hand
  const double now = engine::Clock::UnscaledNow();
  const double elapsed = now - std::exchange(audioUpdateTimestamp_, now);
  // An estimate of what the source still has to play: it runs down with unscaled time, and
  // PlayNext adds to it.
  bufferedAudioSeconds_ = std::max(0.0, bufferedAudioSeconds_ - elapsed);
  // Little is handed over ahead, as the rest can then still be dropped from the queue when the
  // player speaks.
  if (!audioBufferQueue_.empty() && bufferedAudioSeconds_ < kAhead) PlayNext(elapsed);
  SetAISpeaking(bufferedAudioSeconds_ > 0);
}

/// As much as the frame has lasted, in whole pieces.
void ZevAIBehaviour::PlayNext(double elapsed) {
  // A frame of 0.25 seconds at 24000 wants 12000 octets and takes three pieces of 4800; a short
  // frame still takes a whole one, a tenth of a second.
  const double wanted = std::ceil(elapsed * audioResponseSampleRate) * 2;
  std::string block;
  while (!audioBufferQueue_.empty() && static_cast<double>(block.size()) < wanted) {
    block += audioBufferQueue_.front();
    audioBufferQueue_.pop_front();
  }
  bufferedAudioSeconds_ += static_cast<double>(block.size()) / (audioResponseSampleRate * 2);
  if (streamingSource) streamingSource->PlayPcm(block, audioResponseSampleRate);
  onAudioDataStream.Raise(block, audioResponseSampleRate, 1);
}

void ZevAIBehaviour::SetAISpeaking(bool isSpeaking) {
  // EachFrame calls this every time, so the events are raised on a change only.
  if (std::exchange(isAISpeaking_, isSpeaking) == isSpeaking) return;
  (isSpeaking ? onAISpeaking : onAIStoppedSpeaking).Raise();
}

// What the assistant does.

std::vector<ZevAIBehaviour::Tool> ZevAIBehaviour::GetToolsFromEngineTools(
    const std::vector<EngineToolInfo>& tools) {
  std::vector<Tool> declared;
  // A tool without a description gets its method's name for one. One whose method can't be found
  // is declared all the same, and HandleToolsCall turns its calls down.
  for (const auto& [member, description] : tools) {
    declared.push_back({member.method, description.empty() ? member.method : description,
                        BuildJsonSchemaForParameters(member.Resolve())});
  }
  return declared;
}

void ZevAIBehaviour::SendTools(const std::vector<EngineToolInfo>& tools) {
  const AddToolsEvent message{.tools = GetToolsFromEngineTools(tools)};
  if (tools.empty()) return LogWarning("[ZevAIBehaviour] No tools to send.");
  // One nameless tool holds back the whole list. Descriptions need no check, as they fall back on
  // the name.
  if (std::ranges::any_of(message.tools, &std::string::empty, &Tool::name)) {
    return LogError("[ZevAIBehaviour] Each tool must have a name and description.");
  }
  const std::string json = Write(message);
  if (IsOpen()) LogInfo("[ZevAIBehaviour] Sending tools to backend: " + json);
  Send(json);
}

void ZevAIBehaviour::HandleToolsCall(const std::string& toolCallJSON) {
  if (toolInfos.empty()) {
    return LogWarning("[ZevAIBehaviour] No tools configured to handle tool calls.");
  }
  // Receive has read the same text already, so this throws only for other callers with a text that
  // doesn't fit.
  const auto call = Read<BackendMessage>(engine::ParseJson(toolCallJSON));
  if (call.tool_name.empty()) {
    return LogWarning("[ZevAIBehaviour] Invalid tool call message format.");
  }
  const auto name = [](const EngineToolInfo& tool) { return tool.engineMember.method; };
  // Of several tools with one method name the first is called, even if they have different
  // targets.
  const auto tool = std::ranges::find(toolInfos, call.tool_name, name);
  if (tool == toolInfos.end() || !tool->engineMember.Resolve()) {
    return LogWarning("[ZevAIBehaviour] No matching tool found for name: " + call.tool_name);
  }
  LogInfo("[ZevAIBehaviour] Invoking tool: " + call.tool_name +
          " with args: " + Write(call.arguments));

  engine::Guarded("[ZevAIBehaviour] The tool " + call.tool_name, this, [&] {
    // Throws when an argument doesn't fit; then no result is sent, since the sending comes after
    // it.
    const auto result = tool->engineMember.Call(call.arguments);
    if (!IsOpen()) return;
    // The result's text lies within this inner object, which goes out as the message of the outer
    // one; both repeat the tool's name.
    const Json outcome = Json::Object{{"success", true},
                                      {"tool_name", call.tool_name},
                                      {"message", ResultText(result)},
                                      {"error", nullptr}};
    Send(engine::WriteJson(Json::Object{{"type", "frontend.tool_result"},
                                        {"call_id", call.call_id},
                                        {"success", true},
                                        {"tool_name", call.tool_name},
                                        {"message", outcome},
                                        {"error", ""}}));
  });
}

void ZevAIBehaviour::LogToolResults(const std::string& results) const {
  LogInfo("[ZevAIBehaviour] Backend processed tools result");
  if (results.empty()) {
    return LogWarning("[ZevAIBehaviour] backend.tools_result: No message payload.");
  }
  try {
    // The list is read as a whole before the first line, so one entry that doesn't fit leaves none
    // logged.
    for (const auto& result : Read<std::vector<ToolResult>>(engine::ParseJson(results))) {
      if (result.success && !result.tool_name.empty()) {
        LogInfo("✅ " + result.tool_name + ": " + result.message);
      } else {
        LogError("❌ " + result.tool_name + ": " + result.error);
      }
    }
  } catch (const std::exception& failure) {
    LogError(std::string("[ZevAIBehaviour] Failed to parse tool results: ") + failure.what());
  }
}

void ZevAIBehaviour::DebugLogEngineToolsAsJSON() const {
  if (toolInfos.empty()) return LogInfo("[ZevAIBehaviour] No tools configured.");
  const auto tools = GetToolsFromEngineTools(toolInfos);
  for (const auto& tool : tools) {
    const auto& parameters = tool.parameters["properties"].Members();
    std::string text = engine::Format("Tool: {0}\nDescription: {1}\nParameters: {2}", tool.name,
                                      tool.description, parameters.size());
    for (const auto& [name, schema] : parameters) {
      text += engine::Format("\n  {0}: {1}", name, schema["type"].Text());
    }
    LogInfo(text);
  }
  LogInfo("[ZevAIBehaviour] Configured tools:\n" +
          engine::WriteJson(engine::ToJson(tools), engine::JsonStyle::Indented));
}

}  // namespace zevrin::assistant
