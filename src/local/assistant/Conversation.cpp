/*
 * Carries on the talk with one client. Receive sorts the frames by their type; a sentence is only
 * stored until "response.create" makes Answer choose between a tool and words. A tool's outcome
 * comes back through UseResult, which may call another tool or end in Say. Say sends the text at
 * once, while the sound is made in the background and returns to the network thread for EndAnswer.
 * Sound from the client takes its own way through Hear, which knows only loud from soft.
 */
#include "local/assistant/Conversation.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/loop/Background.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Pattern.h"
#include "engine/text/Texts.h"
#include "engine/web/NetworkThread.h"
#include "local/assistant/Speech.h"

namespace zevrin::local {

using engine::Json;

namespace {

constexpr double kRate = 24000;
// Has to stay even, or a sample of two octets would be torn between two messages.
constexpr std::size_t kPiece = 4800;   // octets of sound in a message, a tenth of a second
constexpr std::size_t kLongest = 500;  // characters that it says at once
constexpr double kLoud = 0.02;         // of 1; what is softer is no speech
constexpr double kShortest = 0.2;      // seconds that speech lasts at least
constexpr double kPause = 0.6;         // seconds of silence that end it

// It thinks on the thread that all servers share, and its time grows faster than these do.
constexpr std::size_t kLongestFrame = 1 << 20;  // octets
constexpr std::size_t kLongestSentence = 500;   // characters
constexpr std::size_t kMostErrands = 16;
constexpr std::size_t kMostTools = 64, kLongestToolName = 64, kMostParameters = 16;

// ToolFor goes through all tools and the words of their names for every sentence, so their number
// and size are limited once, when they arrive.
bool IsBearable(const Json& tools) {
  const auto isSmall = [](const Json& tool) {
    return tool["name"].Text().size() <= kLongestToolName &&
           tool["parameters"]["properties"].Members().size() <= kMostParameters;
  };
  return tools.Items().size() <= kMostTools && std::ranges::all_of(tools.Items(), isSmall);
}

/// The mean height of its waves.
double Loudness(const std::string& pcm16) {
  double sum = 0;
  // An odd octet at the end is left out. The samples are copied because a string need not be
  // aligned for them. For 16384 and -16384 the sum is 1 and the result 1 * 2 / 4 = 0.5.
  for (std::size_t at = 0; at + 2 <= pcm16.size(); at += 2) {
    std::int16_t sample;
    std::memcpy(&sample, &pcm16[at], sizeof sample);
    sum += std::abs(sample / 32768.0);
  }
  return pcm16.empty() ? 0 : sum * 2 / static_cast<double>(pcm16.size());
}

}  // namespace

Conversation::Conversation(std::shared_ptr<engine::WebSocketLink> link) : link_(std::move(link)) {
  Tell("backend.ready", {{"message", "The local assistant listens"}});
}

void Conversation::Tell(const char* type, const Json::Object& members) {
  Json message;
  message.Set("type", type);
  for (const auto& [name, value] : members) message.Set(name, value);
  link_->Send({engine::WriteJson(message)});
}

void Conversation::Refuse(const std::string& why) {
  Tell("error", {{"error", Json::Object{{"message", why}}}});
}

void Conversation::Receive(const std::string& frame) {
  // Checked before parsing, so that an overlong frame costs next to nothing.
  if (frame.size() > kLongestFrame) return Refuse("The message is too long");
  const Json message = engine::ParseJson(frame);
  const std::string type = message["type"].Text();
  if (type == "client.add_tools") {
    if (!IsBearable(message["tools"])) return Refuse("These tools are too much");
    tools_ = message["tools"];
    Tell("backend.tools_added");
  } else if (type == "conversation.item.create") {
    const std::string sentence = message["item"]["content"][0]["text"].Text();
    sentence_ = engine::PartInUnits(sentence, 0, kLongestSentence);
    Tell("conversation.item.created", {{"item", message["item"]}});
  } else if (type == "response.create") {
    Answer();
  } else if (type == "frontend.tool_result") {
    UseResult(message["call_id"].Text(), message["message"]);
  } else if (type == "input_audio_buffer.append") {
    // What is no Base64 counts as no sound at all and adds no time.
    Hear(engine::FromBase64(message["audio"].Text()).value_or(""));
  } else {
    Refuse("There is no event " + type);
  }
}

void Conversation::Answer() {
  // A sentence without a known word leaves the language as it was.
  if (const Language* language = LanguageOf(sentence_)) language_ = language;
  if (const auto call = ToolFor(sentence_, tools_)) return Use(*call, {*call});
  // No tool fits, but the sentence may name a place. So the list of places is fetched first, and
  // the sentence waits in the errand until UseResult passes both to GoOrAnswer.
  const auto list = ToolFor("Get available destinations", tools_);
  if (!list) return Say(AnswerTo(sentence_, *language_));
  Use(*list, {.call = *list, .sentence = sentence_});
}

void Conversation::GoOrAnswer(const std::string& sentence, const std::string& places) {
  // The place comes back as the list spells it, so "rooftop please" becomes "Go to destination
  // Rooftop" and finds its tool by the usual way. Without a place or such a tool there is only an
  // answer in words.
  const auto place = PlaceIn(sentence, places);
  const auto call = place ? ToolFor("Go to destination " + *place, tools_) : std::nullopt;
  call ? Use(*call, {*call}) : Say(AnswerTo(sentence, *language_));
}

void Conversation::Use(const ToolCall& call, const Errand& errand) {
  const std::string id = "call_" + std::to_string(++calls_);
  errands_.emplace(id, errand);
  if (errands_.size() > kMostErrands) errands_.erase(errands_.begin());  // that tool has failed
  Tell("frontend.tool_call",
       {{"tool_name", call.name}, {"call_id", id}, {"arguments", call.arguments}});
}

void Conversation::UseResult(const std::string& callId, const Json& result) {
  static const engine::Pattern kFirst(R"(Call (\w+)\(\) first\b)");
  Tell("backend.tools_result", {{"message", engine::WriteJson(Json::List{result})}});
  const auto found = errands_.find(callId);
  if (found == errands_.end()) return;
  // Taken out before anything else is done, since Use adds a new errand to the same map.
  const Errand errand = std::move(found->second);
  errands_.erase(found);

  if (!errand.sentence.empty()) return GoOrAnswer(errand.sentence, result["message"].Text());
  // What the preparing tool said does not matter; the first call is simply made again.
  if (errand.attempt == Errand::Preparing) return Use(errand.call, {errand.call, Errand::Second});
  const std::string answer = AnswerOf(errand.call, result["message"], *language_);
  const auto first = kFirst.First(answer);
  // If a tool answers "Call ListThings() first", ListThings is called without arguments and then
  // the tool once more. If it asks again, the answer is that nothing was found, so an errand takes
  // three calls at most and cannot go round in circles.
  if (first && errand.attempt == Errand::First) {
    return Use({(*first)[1], Json::Object()}, {errand.call, Errand::Preparing});
  }
  Say(first ? language_->notFound : answer);
}

void Conversation::Say(const std::string& text) {
  const std::string said = engine::PartInUnits(text, 0, kLongest);
  Tell("response.created");
  std::string blank;
  for (const auto& word : engine::Split(said, " ")) {
    // The first word goes out bare and each later one with a blank before it, so that the pieces
    // joined give the text.
    Tell("response.audio_transcript.delta", {{"delta", std::exchange(blank, " ") + word}});
  }
  Tell("response.audio_transcript.done");
  // Replaces an answer that still waits to be read. If one is being read, EndAnswer goes on with
  // this one.
  unread_ = said;
  if (!isReading_) ReadAnswer();
}

void Conversation::ReadAnswer() {
  isReading_ = true;
  // Only a weak reference goes along, as the client may leave during the reading; its sound is
  // then dropped.
  engine::Background::Post([said = *std::exchange(unread_, std::nullopt), language = language_,
                            self = weak_from_this()] {
    const std::string voice = ReadAloud(said, language->code);
    std::vector<std::string> sound;
    for (std::size_t at = 0; at < voice.size(); at += kPiece) {
      sound.push_back(engine::ToBase64(voice.substr(at, kPiece)));
    }
    engine::NetworkThread::Run([&] {
      if (const auto conversation = self.lock()) conversation->EndAnswer(sound);
    });
  });
}

void Conversation::EndAnswer(const std::vector<std::string>& sound) {
  isReading_ = false;
  // With a newer answer waiting, this sound is out of date and is not sent, but its end is still
  // told.
  if (!unread_) {
    for (const auto& piece : sound) Tell("response.audio.delta", {{"delta", piece}});
  }
  Tell("response.audio.done");
  Tell("response.done");
  if (unread_) ReadAnswer();
}

void Conversation::Hear(const std::string& pcm16) {
  const double seconds = static_cast<double>(pcm16.size()) / 2 / kRate;
  // A piece of 4800 octets lasts 4800 / 2 / 24000 = 0.1 s, so the second loud one begins the
  // speech and six soft ones in a row end it. A loud one in between starts the silence anew.
  if (Loudness(pcm16) > kLoud) {
    silence_ = 0;
    speech_ += seconds;
    if (!isSpokenTo_ && speech_ >= kShortest) BeginSpeech();
  } else if (speech_ > 0) {
    silence_ += seconds;
    if (silence_ >= kPause) EndSpeech();
  }
}

void Conversation::BeginSpeech() {
  isSpokenTo_ = true;
  Tell("input_audio_buffer.speech_started");
}

/// It hears that somebody speaks, but not what he says.
void Conversation::EndSpeech() {
  const double seconds = std::exchange(speech_, 0);
  silence_ = 0;
  // A noise of less than 0.2 s was never announced, so it is forgotten without a word.
  if (!std::exchange(isSpokenTo_, false)) return;
  Tell("input_audio_buffer.speech_stopped");
  Tell("audio_buffer.committed");
  Tell("conversation.item.input_audio_transcription.delta",
       {{"delta", engine::Format(engine::Culture::Of(language_->code), "({0:F1} s)", seconds)}});
  Tell("conversation.item.input_audio_transcription.completed");
  Say(language_->onlyReads);
}

}  // namespace zevrin::local
