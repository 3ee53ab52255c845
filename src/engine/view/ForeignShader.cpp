#include "engine/view/ForeignShader.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <map>
#include <set>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

constexpr std::size_t kMostRounds = 256;      // of all loops together
constexpr std::size_t kMostWork = 1'000'000;  // rounds of the longest function, in letters
constexpr std::size_t kLongest = 100'000;     // with each function as often as it is called
constexpr std::size_t kLongestStatement = 5'000;
constexpr std::size_t kMostLoops = 8;  // each within another doubles the compiler's work
// What things take that don't look long, in letters.
constexpr std::size_t kOfLanguage = 200;  // a function
constexpr std::size_t kOfElement = 20;    // of an array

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

bool IsOfWord(char letter) {
  return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_';
}

bool EndsStatement(char sign) {
  return sign == ';' || sign == '{' || sign == '}';
}

/// Goes through the text once, copies it, has each loop ask whether it may go on, and notes how
/// long each function is and whom it calls.
class Writer {
 public:
  /// The words that stand for nothing could hide a loop or a call.
  Writer(const std::string& text, std::set<std::string> blanks)
      : text_(text), blanks_(std::move(blanks)) {}

  std::string Write() {
    while (at_ < text_.size()) {
      if (const auto added = added_.find(at_); added != added_.end()) written_ += added->second;
      if (text_[at_] == '#') {
        TakeDirective();
      } else if (IsOfWord(text_[at_])) {
        TakeWord();
      } else {
        TakeSign();
      }
    }
    std::size_t longest = 1;
    for (const auto& [name, function] : functions_)
      longest = std::max(longest, CostOf(name).length);
    const std::size_t rounds = std::min(kMostRounds, kMostWork / longest);
    return "int roundsSoFar = 0;\nbool GoesOn() { return ++roundsSoFar <= " +
           std::to_string(rounds) + "; }\n#line 1\n" + written_;
  }

 private:
  struct Cost {
    std::size_t length = 0;
    std::size_t loops = 0;  // within each other, at most
  };
  struct Function : Cost {
    std::vector<std::string> called;
  };

  /// Which lines count isn't known here. So an #if may only be about whole statements or functions:
  /// else a loop or a call could be read as something other than it is.
  void TakeDirective() {
    const std::size_t start = at_;
    at_ = std::min(text_.find('\n', at_), text_.size());
    written_.append(text_, start, at_ - start);
    const auto word = text_.find_first_not_of(' ', start + 1);
    if (word >= at_) return;
    const std::string kind = text_.substr(word, 2);
    if (kind != "if" && kind != "el" && kind != "en") {
      Refuse("a # but for #if, #ifdef, #else and #endif");
    }
    if (kind == "if") ifs_.push_back(depth_);
    const bool isBetween = brackets_ == 0 && EndsStatement(last_);
    if (!isBetween || ifs_.empty() || ifs_.back() != depth_) {
      Refuse("an #if about a part of a statement");
    }
    if (kind == "en") ifs_.pop_back();
  }

  void TakeWord() {
    const std::size_t start = at_;
    while (at_ < text_.size() && IsOfWord(text_[at_])) ++at_;
    const std::string word = text_.substr(start, at_ - start);
    written_ += word;
    Count(word.size());
    if (word == "GoesOn" || word == "roundsSoFar") Refuse("the name " + word);
    if (word == "struct") Refuse("a struct");
    if (blanks_.contains(word)) Refuse("the word " + word + " but in an #if");
    NoteDeclaration(word);
    last_ = word.back();
    if (word == "for" || word == "while" || word == "do") BeginLoop();
    const auto next = text_.find_first_not_of(" \n", at_);
    if (next == text_.npos || text_[next] != '(') return;
    if (word == "while") return AddTo(next, ')');
    if (word == "for") return AddTo(text_.find(';', next), ';');
    if (depth_ > 0) {
      functions_[function_].called.push_back(word);
    } else if (brackets_ == 0) {
      function_ = word;
    }
  }

  /// Where its block ends isn't known here. So it counts up to the end of the one it stands in.
  void BeginLoop() {
    loops_.push_back(depth_);
    auto& most = functions_[function_].loops;
    most = std::max(most, loops_.size());
  }

  /// "float a, b": a name comes after its type, or after another one.
  void NoteDeclaration(const std::string& word) {
    const bool isAfterStart = lastWord_ == "return" || lastWord_ == "else" || lastWord_ == "do";
    const bool isAfterType = last_ == ']' || (IsOfWord(last_) && !isAfterStart);
    if (isAfterType) declaresIn_ = brackets_;
    isDeclared_ = isAfterType || (last_ == ',' && declaresIn_ == brackets_);
    lastWord_ = word;
  }

  /// To the condition that lies between two signs, and may be nothing in a "for".
  void AddTo(std::size_t opening, char closing) {
    if (opening == text_.npos) Refuse("a loop without a condition");
    std::size_t end = opening + 1;
    for (int open = 0; end < text_.size() && (open > 0 || text_[end] != closing); ++end) {
      if (EndsStatement(text_[end])) Refuse("a loop without a condition");
      if (text_[end] == '(') ++open;
      if (text_[end] == ')') --open;
    }
    const bool isEmpty = text_.find_first_not_of(" \n", opening + 1) == end;
    added_[opening + 1] += isEmpty ? "GoesOn()" : "GoesOn() && (";
    if (!isEmpty) added_[end] += ")";
  }

  void TakeSign() {
    const char sign = text_[at_++];
    written_ += sign;
    if (sign == ' ' || sign == '\n') return;
    Count(1);
    if (sign == '{') ++depth_;
    if (sign == '}') --depth_;
    while (!loops_.empty() && loops_.back() > depth_) loops_.pop_back();
    if (sign == '(') ++brackets_;
    if (sign == ')') --brackets_;
    if (sign == '[') TakeSize();
    if (depth_ < (ifs_.empty() ? 0 : ifs_.back())) Refuse("a } that closes nothing");
    if (EndsStatement(sign)) {
      declaresIn_ = -1;
      statement_ = 0;
    }
    last_ = sign;
  }

  /// An array is counted with its elements. A place in one can be any expression.
  void TakeSize() {
    std::size_t end = at_;
    for (int open = 1; end < text_.size() && !EndsStatement(text_[end]); ++end) {
      if (text_[end] == '[') ++open;
      if (text_[end] == ']' && --open == 0) break;
    }
    const std::string size = Trim(text_.substr(at_, end - at_));
    if (size.find_first_not_of("0123456789") == size.npos) {
      return Count(0, kOfElement * ParseNumber<std::uint16_t>("0" + size).value_or(kLongest));
    }
    const auto next = std::min(text_.find_first_not_of(" \n", end + 1), text_.size() - 1);
    const bool isOfType = IsOfWord(text_[next]) || text_[next] == '(';
    if (isOfType || (isDeclared_ && IsOfWord(last_))) Refuse("an array whose size is no number");
  }

  void Count(std::size_t letters, std::size_t others = 0) {
    functions_[depth_ > 0 ? function_ : ""].length += letters + others;
    statement_ += letters;
    if (statement_ > kLongestStatement) Refuse("so long a statement");
  }

  /// With all that one call leads to.
  Cost CostOf(const std::string& name) {
    const auto function = functions_.find(name);
    if (function == functions_.end()) return {kOfLanguage};
    const auto [known, isNew] = costs_.try_emplace(name, Cost{kLongest});  // if it comes to itself
    if (!isNew) return known->second;
    Cost all = function->second;
    std::size_t loopsOfCalled = 0;
    for (const auto& each : function->second.called) {
      const Cost called = CostOf(each);
      all.length += called.length;
      loopsOfCalled = std::max(loopsOfCalled, called.loops);
      if (all.length > kLongest) break;
    }
    all.loops += loopsOfCalled;
    if (all.length > kLongest) Refuse("so much as " + name + " does");
    if (all.loops > kMostLoops) Refuse("so many loops as " + name + " has");
    return known->second = all;
  }

  const std::string& text_;
  const std::set<std::string> blanks_;
  std::string written_;
  std::size_t at_ = 0;
  int depth_ = 0;     // of braces
  int brackets_ = 0;  // that are open
  char last_ = ';';   // but for blanks
  std::string lastWord_;
  int declaresIn_ = -1;                       // in so many brackets, if it does
  bool isDeclared_ = false;                   // the last word
  std::size_t statement_ = 0;                 // its length so far
  std::vector<int> ifs_;                      // how deep each that is open stands
  std::vector<int> loops_;                    // the same
  std::map<std::size_t, std::string> added_;  // before that place
  std::string function_;                      // in which it is
  std::map<std::string, Function> functions_;
  std::map<std::string, Cost> costs_;
};

std::set<std::string> WordsForNothing(const std::string& lines) {
  std::set<std::string> words;
  for (const std::string& line : Split(lines, "\n")) {
    const std::string word = line.substr(std::min(line.find(' '), line.size() - 1) + 1);
    if (line.starts_with("#define ") && word.find(' ') == word.npos) words.insert(word);
  }
  return words;
}

}  // namespace

std::string WithAnEnd(const std::string& shader, const std::string& linesBefore) {
  if (shader.size() > kLongest) Refuse("so long a text");
  const std::string text = WithoutComments(shader);
  if (text.find('\\') != text.npos) Refuse("a backslash");  // a word could go on after it
  return Writer(text, WordsForNothing(linesBefore)).Write();
}

}  // namespace engine
