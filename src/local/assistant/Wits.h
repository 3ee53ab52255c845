#pragma once
#include <optional>
#include <string>

#include "engine/json/Json.h"
#include "local/assistant/Language.h"

namespace zevrin::local {

/// A tool of the client, and what it is to be called with.
struct ToolCall {
  std::string name;
  engine::Json arguments;
};

/// The tool that a sentence asks for: it holds all words of the tool's name, and behind the name of
/// a parameter its value. "Please paint it, colour red" calls Paint with the colour "red". An
/// only parameter gets all that follows the tool's name, "Evaluate 2 + 3", "Build a crate". Of
/// several tools the one whose name has most words. The questions that the panel offers ask for
/// tools in all languages.
std::optional<ToolCall> ToolFor(const std::string& sentence, const engine::Json& tools);

/// The place of the client's list that a sentence names, in whatever case of its language.
std::optional<std::string> PlaceIn(const std::string& sentence, const std::string& list);

/// What there is to say to a sentence that asks for no tool.
std::string AnswerTo(const std::string& sentence, const Language& language);

/// What there is to say when a tool has answered.
std::string AnswerOf(const ToolCall& call, const engine::Json& result, const Language& language);

/// None if that can't be told from the sentence.
const Language* LanguageOf(const std::string& sentence);

}  // namespace zevrin::local
