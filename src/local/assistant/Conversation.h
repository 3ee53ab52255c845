#pragma once
#include <memory>
#include <string>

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
  void Answer();
  void Use(const ToolCall& call);
  void UseResult(const engine::Json& result);
  /// Reading aloud takes a while, so the sound comes later; until then there is no other answer.
  void Say(const std::string& text);
  void EndAnswer(const std::vector<std::string>& sound);

  void Hear(const std::string& pcm16);
  void BeginSpeech();
  void EndSpeech();

  std::shared_ptr<engine::WebSocketLink> link_;
  engine::Json tools_;
  std::string sentence_;                             // the last one
  const Language* language_ = &Languages().front();  // that it was in
  int calls_ = 0;

  /// Some tools want another one to be called first.
  enum class Attempt { First, Preparing, Second };
  Attempt attempt_ = Attempt::First;
  ToolCall call_;  // that the sentence asks for

  bool isAnswering_ = false;

  // Of the client's sound, in seconds.
  double speech_ = 0, silence_ = 0;
  bool isSpokenTo_ = false;
};

}  // namespace zevrin::local
