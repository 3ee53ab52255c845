/*
 * Keeps a WebSocket session with a realtime speech service while the component is enabled.
 * WhenEnabled builds the address and starts a routine that waits for a key and then opens the
 * socket. The service's session.created is answered with the session's settings; after that
 * callers append sound as Base64 and commit it, and transcripts and errors come back through
 * HandleMessage as events. sentBufferLength_ ties appending and committing together, as a commit
 * goes out only if something was appended since the last one. Nothing is queued: what is sent
 * while the socket isn't open is dropped.
 */
#include "assistant/OpenAIRealtimeAPI.h"

#include <algorithm>
#include <map>

#include "assistant/AssistantServer.h"
#include "engine/core/Console.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"

namespace zevrin::assistant {

using namespace engine;

namespace {

// Handle passes over these without a line; a type that is neither here nor handled gets a warning.
// The deltas of the answer's sound are among them, so this class hands on the words of an answer
// but not its voice.
constexpr std::string_view kIgnored[] = {
    "conversation.item.added",
    "conversation.item.done",
    "conversation.item.retrieved",
    "conversation.item.deleted",
    "conversation.item.input_audio_transcription.delta",
    "conversation.item.input_audio_transcription.segment",
    "conversation.item.input_audio_transcription.truncated",
    "response.created",
    "response.output_item.added",
    "response.output_item.done",
    "response.output_text.delta",
    "response.output_text.done",
    "response.output_audio.delta",
    "response.output_audio.done",
    "response.output_audio_transcript.delta",
    "response.function_call_arguments.delta",
    "response.function_call_arguments.done",
    "response.mcp_call.in_progress",
    "response.mcp_call.completed",
    "response.mcp_call.failed",
    "response.incomplete",
    "rate_limits.updated",
    "timeout_triggered",
};

/// Messages that are worth a line for who debugs, and nothing else.
const std::map<std::string, std::string> kNoted = {
    {"input_audio_buffer.speech_started", "Speech started detected."},
    {"input_audio_buffer.speech_stopped", "Speech stopped detected."},
    {"input_audio_buffer.committed", "Input audio buffer committed."},
    {"input_audio_buffer.cleared", "Input audio buffer cleared."},
    {"response.completed", "Response completed."},
};

template <class Model>
std::string WireName(Model model) {
  // gpt_4o_transcribe becomes "gpt-4o-transcribe". Renaming an enumerator therefore changes what
  // the service is asked for.
  return Replace(ToText(model), "_", "-");
}

}  // namespace

// The connection.

void OpenAIRealtimeAPI::WhenEnabled() {
  // Only the kind of session goes into a transcription's address; its model follows in
  // SetUpSession. Otherwise the address names the model: "?model=gpt-realtime".
  const bool transcribes = sessionType == RealtimeSessionType::Transcription;
  ConnectToBackend(AssistantServer::Current().realtimeAddress + "/v1/realtime" +
                   (transcribes ? "?intent=transcription" : "?model=" + WireName(reasoningModel)));
}

void OpenAIRealtimeAPI::WhenDisabled() {
  // Without this, a routine still waiting for a key would connect after the component is switched
  // off.
  connecting_.Stop();
  if (backendWs_) backendWs_->Close().Forget();
}

void OpenAIRealtimeAPI::ConnectToBackend(const std::string& url) {
  realtimeURL_ = url;
  // Ends a wait that is still on, so that only one routine can open a socket, and that for the
  // newest address.
  connecting_.Stop();
  connecting_ = StartRoutine(ConnectOnceThereIsAKey());
}

const std::string& OpenAIRealtimeAPI::Key() const {
  return clientApiKey.empty() ? AssistantServer::Current().realtimeKey : clientApiKey;
}

Routine OpenAIRealtimeAPI::ConnectOnceThereIsAKey() {
  // The key is looked up anew each second, so one that is set later, here or in the
  // AssistantServer, is found without another call.
  while (Key().empty()) {
    LogWarning(
        "[OpenAIRealtimeAPI] Client API key is empty, waiting before retrying to connect to "
        "backend WebSocket.");
    co_await RealDelay(1);
  }
  WebSocketListener listener;
  listener.opened = [] { LogInfo("[OpenAIRealtimeAPI] WebSocket connection opened."); };
  listener.failed = [](WebSocketFault, const std::string& text) {
    LogError("[OpenAIRealtimeAPI] WebSocket error: " + text);
  };
  listener.closed = [](WebSocketCode code, const std::string&) {
    LogInfo("[OpenAIRealtimeAPI] WebSocket connection closed: " + ToText(code));
  };
  // The socket may speak up after the component is gone or switched off, hence the Ref and the
  // check. The other listeners only log and hold nothing of it.
  listener.received = [self = Ref(this)](const WebSocketMessage& message) {
    if (!self || !self->IsActiveAndEnabled()) return;
    const Hold memory(self.Get());
    self->Debug("WebSocket message received: " + message.data);
    self->HandleMessage(message.data);
  };
  WebSocketOptions options;
  options.headers.Set("Authorization", "Bearer " + Key());
  LogInfo("[OpenAIRealtimeAPI] Connecting to backend WebSocket: " + realtimeURL_);
  // The new connection starts with an empty buffer at the service, so what was appended over the
  // old one no longer counts.
  sentBufferLength_ = 0;
  backendWs_ = std::make_unique<WebSocket>(realtimeURL_, std::move(listener), std::move(options));
}

bool OpenAIRealtimeAPI::IsOpen() const {
  return backendWs_ && backendWs_->State() == WebSocketState::Open;
}

bool OpenAIRealtimeAPI::HasEnded() const {
  // A socket that was never made counts as not ended. WhenDisabled closes it but keeps the object,
  // so this can still be asked afterwards.
  return backendWs_ && backendWs_->State() == WebSocketState::Closed;
}

void OpenAIRealtimeAPI::Send(const Json& event) {
  // Doesn't look whether there is a socket: each caller has to ask IsOpen first.
  backendWs_->Send(WriteJson(event)).Forget();
}

void OpenAIRealtimeAPI::Debug(const std::string& line) const {
  if (debugLog) LogInfo("[OpenAIRealtimeAPI] " + line);
}

std::optional<std::string> OpenAIRealtimeAPI::sessionId() const {
  return sessionDetails_ ? std::optional(sessionDetails_->id) : std::nullopt;
}

// What the service is told.

void OpenAIRealtimeAPI::SendAudioMessage(const std::string& pcm16) {
  if (!IsActiveAndEnabled()) return;
  if (pcm16.empty()) {
    return LogWarning(
        "[OpenAIRealtimeBehaviour] PCM16 buffer is null or empty, cannot send audio data.");
  }
  SendBase64AudioMessage(ToBase64(pcm16));
}

void OpenAIRealtimeAPI::SendBase64AudioMessage(const std::string& base64) {
  if (!IsOpen()) {
    return LogWarning("[OpenAIRealtimeBehaviour] WebSocket not connected, cannot send audio data.");
  }
  Send(Json::Object{{"type", "input_audio_buffer.append"}, {"audio", base64}});
  // Counts Base64, four characters for three octets: 4800 octets of sound add 6400.
  sentBufferLength_ += base64.size();
}

void OpenAIRealtimeAPI::SendAudioMessageCommit() {
  if (!IsOpen()) {
    // Logged once, then silent until a commit has gone out, as callers may come here again and
    // again.
    if (std::exchange(errorHappened_, true)) return;
    return LogError("[OpenAIRealtimeBehaviour] WebSocket not connected, cannot send audio commit.");
  }
  if (sentBufferLength_ == 0) return;
  LogInfo(Format(
      "[OpenAIRealtimeBehaviour] Sending commit to backend after sending {0} bytes of audio data.",
      std::exchange(sentBufferLength_, 0)));
  Send(Json::Object{{"type", "input_audio_buffer.commit"}});
  errorHappened_ = false;
}

void OpenAIRealtimeAPI::SendSessionUpdate(const std::string& instructions) {
  const Json session = Json::Object{{"type", "realtime"}, {"instructions", instructions}};
  SendClientEvent(Json::Object{{"type", "session.update"}, {"session", session}});
}

/// The service is not to look for pauses itself: it writes down what is committed.
void OpenAIRealtimeAPI::SendTranscriptionSessionUpdate(const std::string& model) {
  // Raw PCM doesn't say its rate, so the 24000 here has to match the sound that callers append.
  // The null is sent as such; leaving the key out would leave the choice to the service.
  const Json input = Json::Object{{"format", Json::Object{{"type", "audio/pcm"}, {"rate", 24000}}},
                                  {"transcription", Json::Object{{"model", model}}},
                                  {"turn_detection", nullptr}};
  const Json session =
      Json::Object{{"type", "transcription"}, {"audio", Json::Object{{"input", input}}}};
  SendClientEvent(Json::Object{{"type", "session.update"}, {"session", session}});
}

void OpenAIRealtimeAPI::SendResponseCreate(bool text, bool audio) {
  if (!IsOpen()) return;
  // With neither flag the service gets an empty list, not a missing one.
  Json modalities = Json::List();
  if (text) modalities.Add("text");
  if (audio) modalities.Add("audio");
  const Json event = Json::Object{{"type", "response.create"},
                                  {"response", Json::Object{{"output_modalities", modalities}}}};
  Debug("Sending response.create event: " + WriteJson(event));
  Send(event);
}

void OpenAIRealtimeAPI::SendClientEvent(const Json& event) {
  if (!IsOpen()) {
    return LogWarning("[OpenAIRealtimeAPI] Cannot send event, WebSocket is not connected.");
  }
  Debug("Sending client event: " + WriteJson(event));
  Send(event);
}

// What the service tells.

void OpenAIRealtimeAPI::HandleMessage(const std::string& text) {
  Json message;
  try {
    message = ParseJson(text);
  } catch (const std::exception&) {
    return LogError("[OpenAIRealtimeBehaviour] Failed to parse backend message: " + text);
  }
  const std::string type = message["type"].Text();
  // A failure in one message becomes an error line here and doesn't run on into the socket's
  // listener.
  try {
    Handle(type, message, text);
  } catch (const std::exception& failure) {
    LogError("[OpenAIRealtimeAPI] Exception while handling message of type " + type + ": " +
             failure.what());
  }
}

void OpenAIRealtimeAPI::Handle(const std::string& type, const Json& message,
                               const std::string& text) {
  const std::string transcript = message["transcript"].Text();
  if (type == "session.created") {
    // Settings go out on "created" only. The service answers them with "updated", and replying to
    // that as well would never end.
    if (TakeSession(message, "created")) SetUpSession();
  } else if (type == "session.updated") {
    TakeSession(message, "updated");
  } else if (type == "error") {
    const std::string error = message["error"]["message"].Text();
    LogError("[OpenAIRealtimeAPI] Error: " + error);
    OnErrorEvent.Raise(error);
  } else if (type == "conversation.item.input_audio_transcription.completed") {
    Debug("Input audio transcription completed received with transcript: " + transcript);
    OnInputAudioTranscriptionCompletedEvent.Raise(transcript);
  } else if (type == "response.output_audio_transcript.done") {
    Debug("Received " + type + " message with transcript: " + transcript);
    OnOutputAudioTranscriptionDoneEvent.Raise(transcript);
  } else if (type == "conversation.item.input_audio_transcription.failed") {
    LogWarning("[OpenAIRealtimeAPI] Input audio transcription failed.");
  } else if (type == "response.failed") {
    LogWarning("[OpenAIRealtimeAPI] Response failed.");
  } else if (kNoted.contains(type)) {
    Debug(kNoted.at(type));
  } else if (std::ranges::count(kIgnored, type) == 0) {
    LogWarning("[OpenAIRealtimeAPI] Unhandled message type: " + type + ", raw: " + text);
  }
}

bool OpenAIRealtimeAPI::TakeSession(const Json& message, const std::string& what) {
  const Json& session = message["session"];
  // A message without a session leaves the old details, so sessionId keeps its last value.
  if (!session.IsObject()) {
    LogWarning("[OpenAIRealtimeAPI] Failed to parse session." + what + " data.");
    return false;
  }
  sessionDetails_ = {session["id"].Text(), session["type"].Text()};
  Debug(Format("Session {0}. Session ID: {1}, session type: {2}", what, sessionDetails_->id,
               sessionDetails_->type));
  return true;
}

void OpenAIRealtimeAPI::SetUpSession() {
  if (sessionType == RealtimeSessionType::Transcription) {
    Debug("Sending initial transcription session update.");
    SendTranscriptionSessionUpdate(WireName(transcriptionModel));
  } else {
    Debug("Sending initial session update with agent instructions.");
    SendSessionUpdate(agentInstructions);
  }
}

}  // namespace zevrin::assistant
