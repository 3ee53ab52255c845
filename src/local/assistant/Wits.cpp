/*
 * Makes sense of a sentence by its words alone, without regard to case or punctuation, and keeps
 * nothing between calls. LanguageOf finds the language, ToolFor the tool with its arguments, and
 * PlaceIn a place from a list that a tool gave. AnswerTo and AnswerOf put the reply into words,
 * the one when no tool is of use, the other from a tool's result.
 */
#include "local/assistant/Wits.h"

#include <algorithm>
#include <vector>

#include "engine/text/Format.h"
#include "engine/text/Pattern.h"
#include "engine/text/Texts.h"

namespace zevrin::local {

using engine::Json;

namespace {

using Words = std::vector<std::string>;

Words WordsOf(const std::string& sentence) {
  // A number keeps its sign and its fraction: "Move x -1.5, y 2" gives Move, x, -1.5, y and 2.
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

/// What follows the first such word, without an article, without blanks and without the mark that
/// ends the sentence.
std::string Behind(const std::string& sentence, const std::string& word) {
  // The word is taken literally, whatever signs it has. From "Go to destination: the Rooftop!" and
  // "Destination" comes "Rooftop". An article goes only if a letter follows it.
  const engine::Pattern rest(R"((?i)\b\Q)" + word +
                             R"(\E\b[\s:]*((?:an?|the)\s+(?=\p{L}))?(.*?)[\s.!?]*$)");
  const auto match = rest.First(sentence);
  return match ? (*match)[2] : "";
}

/// Of a word the end changes with the sentence, as in "к сцене" and "Gölete".
bool IsFormOf(const std::string& said, const std::string& word) {
  constexpr std::size_t kShort = 3, kLong = 5, kLongestEnd = 4;  // letters
  const std::size_t length = engine::LengthInUnits(word);
  if (length <= kShort) return engine::EqualIgnoringCase(said, word);
  // From five letters on the last one may change, so "Gölete" fits "Gölet" by "Göle". A word of
  // four has to be there whole, with up to four letters more, and a shorter one must be the same.
  const std::size_t stem = length < kLong ? length : length - 1;
  return engine::LengthInUnits(said) <= length + kLongestEnd &&
         engine::EqualIgnoringCase(engine::PartInUnits(said, 0, stem),
                                   engine::PartInUnits(word, 0, stem));
}

/// One of the panel's questions in the words of its tools. None for other sentences.
std::optional<std::string> QuestionIn(const Language& language, const std::string& sentence) {
  const Words said = WordsOf(sentence);
  const auto is = [&](const char* question) {
    // The whole sentence has to be the question, word for word; one word more and it is none.
    return std::ranges::equal(said, WordsOf(question), engine::EqualIgnoringCase);
  };
  if (is(language.whoIsHere)) return "Who is here";
  if (is(language.whatIsThere)) return "Get available destinations";
  if (is(language.wave)) return "Wave";
  return std::nullopt;
}

}  // namespace

const Language* LanguageOf(const std::string& sentence) {
  const Words said = WordsOf(sentence);
  const Language* spoken = nullptr;
  std::ptrdiff_t most = 0;
  for (const Language& each : Languages()) {
    const Words known = WordsOf(engine::Join(
        {each.common, each.hello, each.thanks, each.whoIsHere, each.whatIsThere, each.wave}, " "));
    const auto count = std::ranges::count_if(said, [&](auto& word) { return Has(known, word); });
    // On a tie the earlier language stays, which favours English. If no word is known there is no
    // language, and the caller decides what then.
    if (count <= most) continue;
    most = count;
    spoken = &each;
  }
  return spoken;
}

std::optional<ToolCall> ToolFor(const std::string& asked, const Json& tools) {
  std::string sentence = asked;
  for (const Language& each : Languages()) sentence = QuestionIn(each, asked).value_or(sentence);
  const Words said = WordsOf(sentence);
  const Json* meant = nullptr;
  std::size_t most = 0;
  for (const auto& tool : tools.Items()) {
    const Words name = WordsOf(Spelled(tool["name"].Text()));
    const bool isSaid = std::ranges::all_of(name, [&](auto& word) { return Has(said, word); });
    // All words of the name must be said, in whatever order, and the longest name wins, so "Follow
    // Player" goes before "Follow". A name without words never wins, which also makes sure that
    // there is a last word below.
    if (!isSaid || name.size() <= most) continue;
    most = name.size();
    meant = &tool;
  }
  if (!meant) return std::nullopt;

  const std::string tool = (*meant)["name"].Text();
  const auto& parameters = (*meant)["parameters"]["properties"].Members();
  // A single parameter gets all that follows the last word of the name. For FollowPlayerByName,
  // "Follow player by name Anna" leaves "by name Anna", then "Anna", and the call gets "@Anna".
  if (parameters.size() == 1) {
    static const engine::Pattern kByName(R"((?i)^by name\b[\s:]*)");
    const std::string last = WordsOf(Spelled(tool)).back();
    std::string value = kByName.Replace(Behind(sentence, last), "");
    // So the program calls people, to tell them from things, whose names are capitalised.
    if (last != "Player") {
      value = engine::WithUpperFirst(value, engine::Culture::Invariant());
    } else if (!value.empty() && !value.starts_with('@')) {
      value.insert(0, "@");
    }
    return ToolCall{tool, Json::Object{{parameters[0].name, value}}};
  }
  Json::Object arguments;
  for (const auto& [name, schema] : parameters) {
    const auto found = Find(said, name);
    // With several parameters each takes the word after its own name: "x 1 y 2" gives x the 1 and
    // y the 2. One that is not named, or has nothing behind it, is left out.
    if (found != said.end() && found + 1 != said.end()) arguments.push_back({name, *(found + 1)});
  }
  return ToolCall{tool, arguments};
}

std::optional<std::string> PlaceIn(const std::string& sentence, const std::string& list) {
  static const engine::Pattern kPlace(R"((?m)^(.+) \(distance)");
  const Words said = WordsOf(sentence);
  const auto isSaid = [&said](const std::string& word) {
    return std::ranges::any_of(said, [&](auto& one) { return IsFormOf(one, word); });
  };
  for (const auto& match : kPlace.Each(list)) {
    const Words name = WordsOf(match[1]);
    // Each word of the place has to be said in some form, and the first such place in the list is
    // taken. A name without words would otherwise fit every sentence.
    if (!name.empty() && std::ranges::all_of(name, isSaid)) return match[1];
  }
  return std::nullopt;
}

std::string AnswerTo(const std::string& sentence, const Language& language) {
  const Words said = WordsOf(sentence);
  // Thanks go before a greeting, so a sentence with both gets only the welcome.
  if (Has(said, language.thanks) || Has(said, "thank")) return language.welcome;
  const std::string known =
      engine::Join({language.whoIsHere, language.whatIsThere, language.wave}, " ");
  const bool isGreeting = Has(said, language.hello) || Has(said, "hi");
  return (isGreeting ? std::string(language.hello) + "! " : "") +
         engine::Format(language.fewWords, known);
}

std::string AnswerOf(const ToolCall& call, const Json& result, const Language& language) {
  if (result.IsNull()) return language.done;
  const std::string text = engine::Trim(result.Text());
  if (text == "False" || text == "NaN") return language.failed;
  if (text.empty()) return language.nothing;
  static const engine::Pattern kDistance(R"(\(distance: (\S+) meters\))");
  // Any text other than "True" is itself the answer, with its distances shortened: "Rooftop
  // (distance: 12 meters)" becomes "Rooftop (12 m)".
  if (text != "True") return kDistance.Replace(text, "($1 m)");
  const bool isWay = call.name == "GoToDestination";
  return isWay ? engine::Format(language.onTheWay, call.arguments.Members()[0].value.Text())
               : language.done;
}

}  // namespace zevrin::local
