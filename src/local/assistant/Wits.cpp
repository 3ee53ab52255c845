#include "local/assistant/Wits.h"

#include <algorithm>
#include <vector>

#include "engine/text/Pattern.h"
#include "engine/text/Texts.h"

namespace zevrin::local {

using engine::Json;

namespace {

using Words = std::vector<std::string>;

Words WordsOf(const std::string& sentence) {
  static const engine::Pattern kWord(R"(-?\d+(\.\d+)?|\p{L}+)");
  Words words;
  for (const auto& match : kWord.Each(sentence)) words.push_back(match[0]);
  return words;
}

/// "WhoIsHere" as "Who Is Here", and "FollowPlayerByName" as "Follow Player": one says the name.
std::string Spelled(const std::string& name) {
  static const engine::Pattern kBetween(R"((?<=\p{Ll})(?=\p{Lu}))"), kByName("ByName$");
  return kBetween.Replace(kByName.Replace(name, ""), " ");
}

auto Find(const Words& words, std::string_view word) {
  return std::ranges::find_if(words,
                              [&](auto& one) { return engine::EqualIgnoringCase(one, word); });
}
bool Has(const Words& words, std::string_view word) {
  return Find(words, word) != words.end();
}

/// What follows the first such word, without blanks and without the mark that ends the sentence.
std::string Behind(const std::string& sentence, const std::string& word) {
  const engine::Pattern rest(R"((?i)\b\Q)" + word + R"(\E\b[\s:]*(.*?)[\s.!?]*$)");
  const auto match = rest.First(sentence);
  return match ? (*match)[1] : "";
}

}  // namespace

std::optional<ToolCall> ToolFor(const std::string& sentence, const Json& tools) {
  const Words said = WordsOf(sentence);
  const Json* meant = nullptr;
  std::size_t most = 0;
  for (const auto& tool : tools.Items()) {
    const Words name = WordsOf(Spelled(tool["name"].Text()));
    const bool isSaid = std::ranges::all_of(name, [&](auto& word) { return Has(said, word); });
    if (!isSaid || name.size() <= most) continue;
    most = name.size();
    meant = &tool;
  }
  if (!meant) return std::nullopt;

  const std::string tool = (*meant)["name"].Text();
  const auto& parameters = (*meant)["parameters"]["properties"].Members();
  if (parameters.size() == 1) {
    static const engine::Pattern kByName(R"((?i)^by name\b[\s:]*)");
    const std::string last = WordsOf(Spelled(tool)).back();
    std::string value = kByName.Replace(Behind(sentence, last), "");
    // So the program calls people, to tell them from things.
    if (last == "Player" && !value.empty() && !value.starts_with('@')) value.insert(0, "@");
    return ToolCall{tool, Json::Object{{parameters[0].name, value}}};
  }
  Json::Object arguments;
  for (const auto& [name, schema] : parameters) {
    const auto found = Find(said, name);
    if (found != said.end() && found + 1 != said.end()) arguments.push_back({name, *(found + 1)});
  }
  return ToolCall{tool, arguments};
}

std::string AnswerTo(const std::string& sentence, const Json& tools) {
  const Words said = WordsOf(sentence);
  if (Has(said, "thanks") || Has(said, "thank")) return "You are welcome.";
  Words known;
  for (const auto& tool : tools.Items()) {
    known.push_back(engine::ToLower(Spelled(tool["name"].Text())));
  }
  return std::string(Has(said, "hello") || Has(said, "hi") ? "Hello! " : "") +
         "I am the small assistant of this world, and know few words. Try: " +
         engine::Join(known, ", or: ") + ".";
}

}  // namespace zevrin::local
