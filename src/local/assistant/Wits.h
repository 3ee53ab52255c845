#pragma once
#include <optional>
#include <string>

#include "engine/json/Json.h"

namespace zevrin::local {

/// A tool of the client, and what it is to be called with.
struct ToolCall {
  std::string name;
  engine::Json arguments;
};

/// The tool that a sentence asks for: it holds all words of the tool's name, and behind the name of
/// a parameter its value. "Please paint it, colour red" calls Paint with the colour "red". An
/// only parameter gets all that follows the tool's name: "Evaluate 2 + 3". Of several tools the one
/// whose name has most words.
std::optional<ToolCall> ToolFor(const std::string& sentence, const engine::Json& tools);

/// What there is to say to a sentence that asks for no tool.
std::string AnswerTo(const std::string& sentence, const engine::Json& tools);

}  // namespace zevrin::local
