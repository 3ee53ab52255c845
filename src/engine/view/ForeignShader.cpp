#include "engine/view/ForeignShader.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <map>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"

// The text is cut into words first. Then each rule goes through them by itself.

namespace engine {
namespace {

constexpr std::size_t kMostRounds = 256;      // of all loops together
constexpr std::size_t kMostWork = 1'000'000;  // rounds of the longest function, in letters
constexpr std::size_t kLongest = 100'000;     // with each function as often as it is called
constexpr std::size_t kMostCompiled = 10 * kLongest;
constexpr std::size_t kLongestStatement = 5'000;
// With a choice or another loop in them, each as often as it is called. Wherever they stand, some
// compilers' work doubles with every second one.
constexpr std::size_t kMostLoops = 16;
// What things take that don't look long, in letters.
constexpr std::size_t kOfLanguage = 200;  // a function
constexpr std::size_t kOfInverse = 2'000;
constexpr std::size_t kOfElement = 20;  // of an array

[[noreturn]] void Refuse(const std::string& why) {
  throw std::runtime_error("a space's shader can't have " + why);
}

/// Comments become blanks, so that lines keep their numbers. Of all blanks, two kinds remain.
std::string WithoutComments(std::string shader) {
  shader = Replace(std::move(shader), "\r\n", "\n");
  std::ranges::replace(shader, '\r', '\n');
  std::ranges::replace_if(
      shader, [](char each) { return std::strchr("\t\v\f", each); }, ' ');
  std::string text;
  for (std::size_t at = 0; at < shader.size();) {
    const std::string_view rest = std::string_view(shader).substr(at);
    if (!rest.starts_with("//") && !rest.starts_with("/*")) {
      text += shader[at++];
      continue;
    }
    const bool isLine = rest[1] == '/';
    const auto end = std::min(shader.find(isLine ? "\n" : "*/", at + 2), shader.size());
    for (; at < end; ++at) text += shader[at] == '\n' ? '\n' : ' ';
    if (!isLine) at += 2;
  }
  return text;
}

constexpr std::size_t kNowhere = -1;

/// A name, a number or a sign.
struct Word {
  std::string_view text;
  std::size_t around = kNowhere;  // the bracket in which it stands
  std::size_t partner = 0;        // of a bracket
  bool isAfterLine = false;       // one that begins with #

  bool Is(std::string_view what) const { return text == what; }
  bool IsAnyOf(std::initializer_list<std::string_view> words) const {
    return std::ranges::find(words, text) != words.end();
  }
  bool IsName() const { return IsOfName(text[0]); }  // or a number
  bool EndsStatement() const { return IsAnyOf({";", "{", "}"}); }

  static bool IsOfName(char letter) {
    return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_';
  }
};
using Words = std::vector<Word>;

/// One that begins with #.
struct Line {
  std::string_view text;  // without that
  std::size_t next;       // word
  std::size_t around;     // as a word's
};

struct CutText {
  Words words;
  std::vector<Line> lines;
};

CutText Cut(std::string_view text) {
  constexpr std::string_view kOpening = "([{", kClosing = ")]}";
  CutText cut;
  auto& [words, lines] = cut;
  std::vector<std::size_t> open;
  for (std::size_t at = 0, end; at < text.size(); at = end) {
    end = at + 1;
    if (text[at] == ' ' || text[at] == '\n') continue;
    const std::size_t around = open.empty() ? kNowhere : open.back();
    if (text[at] == '#') {
      end = std::min(text.find('\n', at), text.size());
      lines.push_back({text.substr(at + 1, end - at - 1), words.size(), around});
      continue;
    }
    if (Word::IsOfName(text[at])) {
      while (end < text.size() && Word::IsOfName(text[end])) ++end;
    }
    Word word{text.substr(at, end - at), around};
    word.isAfterLine = !lines.empty() && lines.back().next == words.size();
    if (kOpening.find(text[at]) != kOpening.npos) open.push_back(words.size());
    if (const auto kind = kClosing.find(text[at]); kind != kClosing.npos) {
      if (open.empty() || words[around].text[0] != kOpening[kind])
        Refuse("half a pair of brackets");
      open.pop_back();
      word.partner = around;
      word.around = words[around].around;
      words[around].partner = words.size();
    }
    words.push_back(word);
  }
  if (!open.empty()) Refuse("half a pair of brackets");
  return cut;
}

void CheckNames(const Words& words) {
  for (const Word& word : words) {
    if (word.IsAnyOf({"GoesOn", "roundsSoFar"})) Refuse("the name " + std::string(word.text));
    if (word.Is("struct")) Refuse("a struct");
  }
}

/// Which lines count isn't known here. So an #if may only be about whole statements or functions:
/// else a loop or a call could be read as something other than it is.
void CheckLines(const CutText& cut) {
  std::vector<std::size_t> ifs;  // in which bracket each stands that is open
  for (const auto& [text, next, around] : cut.lines) {
    const std::string_view kind =
        text.substr(std::min(text.find_first_not_of(' '), text.size()), 2);
    if (kind.empty()) continue;
    if (kind != "if" && kind != "el" && kind != "en") {
      Refuse("a # but for #if, #ifdef, #else and #endif");
    }
    if (kind == "if") ifs.push_back(around);
    const bool isInBlock = around == kNowhere || cut.words[around].Is("{");
    const bool isBetween = next == 0 || cut.words[next - 1].EndsStatement();
    if (!isInBlock || !isBetween || ifs.empty() || ifs.back() != around) {
      Refuse("an #if about a part of a statement");
    }
    if (kind == "en") ifs.pop_back();
  }
  if (!ifs.empty()) Refuse("an #if without an end");
}

/// How many an array has, if a number or nothing stands in its brackets.
std::optional<std::size_t> ElementsOf(const Words& words, std::size_t bracket) {
  const std::size_t within = words[bracket].partner - bracket - 1;
  if (within == 0) return 0;
  const std::string_view size = words[bracket + 1].text;
  if (within > 1 || size.find_first_not_of("0123456789") != size.npos) return {};
  return ParseNumber<std::uint16_t>(std::string(size)).value_or(kLongest);
}

/// A place in an array can be any expression, but its size must be known.
void CheckArrays(const Words& words) {
  constexpr std::size_t kNoList = kNowhere - 1;
  std::size_t list = kNoList;  // of names that are declared: the bracket in which it stands
  bool isDeclared = false;     // the last name
  Word before{";"};
  for (std::size_t i = 0; i < words.size(); before = words[i++]) {
    const Word& word = words[i];
    if (word.EndsStatement()) list = kNoList;
    if (word.IsName()) {
      // "float a, b": it comes after its type, or after another one.
      const bool isAfterType =
          before.Is("]") || (before.IsName() && !before.IsAnyOf({"return", "else", "do"}));
      if (isAfterType) list = word.around;
      isDeclared = isAfterType || (before.Is(",") && list == word.around);
    }
    if (!word.Is("[") || ElementsOf(words, i)) continue;
    const std::size_t next = word.partner + 1;
    const bool isOfType = next < words.size() && (words[next].IsName() || words[next].Is("("));
    if (isOfType || (isDeclared && before.IsName())) Refuse("an array whose size is no number");
  }
}

void CheckStatements(const Words& words) {
  std::size_t length = 0;
  for (const Word& word : words) {
    length += word.text.size();
    if (length > kLongestStatement) Refuse("so long a statement");
    if (word.EndsStatement()) length = 0;
  }
}

/// Behind which word the statement ends that begins with each. That of a loop or an "if" has what
/// it is about.
std::vector<std::size_t> FindEnds(const Words& words) {
  std::vector<std::size_t> ends(words.size() + 1, words.size());
  for (std::size_t i = words.size(); i-- > 0;) {
    const Word& word = words[i];
    std::size_t& end = ends[i];
    end = ends[i + 1];
    if (word.IsAnyOf({";", "}", ")", "]"})) end = i + 1;
    if (word.Is("{")) end = word.partner + 1;
    if (word.IsAnyOf({"(", "["})) end = ends[word.partner + 1];
    if (end == words.size()) continue;
    const Word& next = words[end];
    if (word.Is("do") && next.Is("while")) end = ends[end];
    if (!word.Is("if")) continue;
    if (next.Is("else")) end = ends[end];
    // An #if could have an "else" for it. So it may go on to the end of its block.
    if (next.isAfterLine) end = word.around == kNowhere ? words.size() : words[word.around].partner;
  }
  return ends;
}

struct Function {
  struct Loop {
    bool hasChoice = false;               // or another loop
    std::vector<std::string_view> calls;  // of other functions
  };
  std::size_t length = 0;
  bool hasChoice = false;
  std::vector<Loop> loops;
  std::vector<std::string_view> calls;
};
using Functions = std::map<std::string_view, Function>;

bool IsChoice(const Words& words, std::size_t i) {
  if (words[i].IsAnyOf({"if", "switch", "?"})) return true;
  return words[i].IsAnyOf({"&", "|"}) && words[i + 1].Is(words[i].text);
}

/// Those of one name count together. What stands outside of all has none.
Functions FindFunctions(const Words& words) {
  struct OpenLoop {
    std::size_t end, endOfBody, index;
  };
  const auto ends = FindEnds(words);
  Functions functions;
  Function& outside = functions[""];
  Function* function = &outside;
  std::vector<OpenLoop> open;
  for (std::size_t i = 0; i < words.size(); ++i) {
    const Word& word = words[i];
    if (word.Is("{") && word.around == kNowhere && i > 0 && words[i - 1].Is(")")) {
      const std::size_t parameters = words[i - 1].partner;
      if (parameters > 0) function = &functions[words[parameters - 1].text];
    }
    function->length += word.text.size();
    if (word.Is("[")) function->length += kOfElement * ElementsOf(words, i).value_or(0);
    if (word.Is("}") && word.around == kNowhere) {
      function = &outside;
      open.clear();
    }
    if (function == &outside) continue;

    while (!open.empty() && open.back().end <= i) open.pop_back();
    Function::Loop* loop = open.empty() ? nullptr : &function->loops[open.back().index];
    const bool endsDo = loop && open.back().endOfBody == i;
    const bool isLoop = word.IsAnyOf({"for", "while", "do"}) && !endsDo;
    if (isLoop || IsChoice(words, i)) {
      function->hasChoice = true;
      if (loop) loop->hasChoice = true;
    }
    if (isLoop) {
      open.push_back({ends[i], ends[i + 1], function->loops.size()});
      function->loops.emplace_back();
    } else if (word.IsName() && words[i + 1].Is("(") && !endsDo) {
      function->calls.push_back(word.text);
      if (loop) loop->calls.push_back(word.text);
    }
  }
  return functions;
}

/// What functions cost with all that a call of them leads to.
class Costs {
 public:
  explicit Costs(const Functions& functions) : functions_(functions) {}

  std::size_t LengthOfLongest() {
    std::size_t longest = 1;
    for (const auto& [name, function] : functions_) longest = std::max(longest, Of(name).length);
    return longest;
  }

 private:
  struct Cost {
    std::size_t length = 0;
    std::size_t loops = 0;  // with a choice in them
    bool hasChoice = false;
  };

  Cost Of(std::string_view name) {
    const auto found = functions_.find(name);
    if (found == functions_.end()) return {name == "inverse" ? kOfInverse : kOfLanguage};
    const auto [known, isNew] = known_.try_emplace(name, Cost{kLongest});  // if it comes to itself
    if (!isNew) return known->second;
    const Function& function = found->second;
    Cost all{function.length, 0, function.hasChoice};
    for (const auto& each : function.calls) {
      const Cost called = Of(each);
      all.length += called.length;
      all.loops += called.loops;
      all.hasChoice |= called.hasChoice;
      if (all.length > kLongest) break;
    }
    if (all.length > kLongest) Refuse("so much as " + std::string(name) + " does");
    for (const auto& loop : function.loops) {
      const auto hasChoice = [this](std::string_view called) { return Of(called).hasChoice; };
      if (loop.hasChoice || std::ranges::any_of(loop.calls, hasChoice)) ++all.loops;
    }
    if (all.loops > kMostLoops) Refuse("so many loops as " + std::string(name) + " has");
    return known->second = all;
  }

  const Functions& functions_;
  std::map<std::string_view, Cost> known_;
};

/// Each loop asks whether it may go on, beside its own condition. An && would be a choice.
std::string WithLimitedLoops(std::string_view text, const Words& words) {
  std::string written;
  std::size_t done = 0;  // of the text
  const auto copyUpTo = [&](const char* place) {
    const auto end = static_cast<std::size_t>(place - text.data());
    written += text.substr(done, end - done);
    done = end;
  };
  for (std::size_t i = 0; i < words.size(); ++i) {
    if (!words[i].IsAnyOf({"for", "while"})) continue;
    const std::size_t bracket = i + 1;
    if (bracket == words.size() || !words[bracket].Is("(")) Refuse("a loop without a condition");
    std::size_t before = bracket, end = words[bracket].partner;
    if (words[i].Is("for")) {
      const auto nextPart = [&](std::size_t from) {
        while (from < end && !(words[from].Is(";") && words[from].around == bracket)) ++from;
        return from;
      };
      before = nextPart(bracket + 1);
      end = nextPart(before + 1);
      if (end >= words[bracket].partner) Refuse("a loop without a condition");
    }
    const bool isEmpty = end == before + 1;
    copyUpTo(words[before].text.data() + 1);
    written += isEmpty ? "GoesOn()" : "all(bvec2(GoesOn(), ";
    copyUpTo(words[end].text.data());
    if (!isEmpty) written += "))";
  }
  copyUpTo(text.data() + text.size());
  return written;
}

}  // namespace

ForeignShader::ForeignShader(const std::string& text) {
  try {
    Read(text);
  } catch (const std::runtime_error& refusal) {
    problem_ = refusal.what();
  }
}

void ForeignShader::Read(const std::string& shader) {
  if (shader.size() > kLongest) Refuse("so long a text");
  const std::string text = WithoutComments(shader);
  if (text.find('\\') != text.npos) Refuse("a backslash");  // a word could go on after it
  const CutText cut = Cut(text);
  CheckNames(cut.words);
  CheckLines(cut);
  CheckArrays(cut.words);
  CheckStatements(cut.words);
  longest_ = Costs(FindFunctions(cut.words)).LengthOfLongest();
  const std::size_t rounds = std::min(kMostRounds, kMostWork / longest_);
  text_ =
      "int roundsSoFar = 0;\nbool GoesOn() { return ++roundsSoFar <= " + std::to_string(rounds) +
      "; }\n#line 1\n" + WithLimitedLoops(text, cut.words);
  for (const Word& word : cut.words) words_.emplace(word.text);
}

const std::string& ForeignShader::Behind(const std::string& lines) {
  if (!problem_.empty()) throw std::runtime_error(problem_);
  for (const std::string& line : Split(lines, "\n")) {
    const std::string word = line.substr(std::min(line.find(' '), line.size() - 1) + 1);
    const bool isForNothing = line.starts_with("#define ") && word.find(' ') == word.npos;
    if (isForNothing && words_.contains(word)) Refuse("the word " + word + " but in an #if");
  }
  compiled_ += longest_;
  if (compiled_ > kMostCompiled) Refuse("so many sets of keywords");
  return text_;
}

}  // namespace engine
