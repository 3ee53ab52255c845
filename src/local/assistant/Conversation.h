#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/json/Json.h"
#include "engine/web/WebSocketLink.h"
#include "local/assistant/Wits.h"

namespace zevrin::local {

/// What the local assistant and one client say to each other. Network thread only.
class Conversation : public std::enable_shared_from_this<Conversation> {
 public:
  explicit Conversation(std::shared_ptr<engine::WebSocketLink> link);

  void Receive(const std::string& frame);

 private:
  void Refuse(const std::string& why);
  void Tell(const char* type, const engine::Json::Object& members = {});

  /// What somebody wants done, until the client tells what came of it.
  struct Errand {
    ToolCall call;
    // Some tools want another one to be called first.
    enum { First, Preparing, Second } attempt = First;
    std::string sentence = {};  // that asks for no tool, but may name one of the places listed
  };
  void Answer();
  void Use(const ToolCall& call, const Errand& errand);
  void UseResult(const std::string& callId, const engine::Json& result);

  /// Whoever names a place wants to go there, whatever else he says.
  void GoOrAnswer(const std::string& sentence, const std::string& places);

  /// Reading aloud takes a while, so the sound comes later. Of several answers that are there by
  /// then only the last is heard.
  void Say(const std::string& text);
  void ReadAnswer();
  void EndAnswer(const std::vector<std::string>& sound);

  void Hear(const std::string& pcm16);
  void BeginSpeech();
  void EndSpeech();

  std::shared_ptr<engine::WebSocketLink> link_;
  engine::Json tools_;
  std::string sentence_;                             // the last one
  const Language* language_ = &Languages().front();  // that it was in

  int calls_ = 0;
  engine::OrderedMap<std::string, Errand> errands_;  // by the id of the call

  std::optional<std::string> unread_;  // answer
  bool isReading_ = false;

  // Of the client's sound, in seconds.
  double speech_ = 0, silence_ = 0;
  bool isSpokenTo_ = false;
};

}  // namespace zevrin::local
