#include "engine/view/ForeignShader.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <stdexcept>
#include <string_view>
#include <vector>

namespace engine {
namespace {

constexpr std::string_view kStart = R"(int roundsSoFar = 0;
bool GoesOn() { return ++roundsSoFar <= 256; }
#line 1
)";
constexpr int kMostCalls = 500;  // of functions, its own and those that the language has
constexpr std::size_t kLongest = 100'000;

[[noreturn]] void Refuse(const std::string& why) {
  throw std::runtime_error("a space's shader can't have " + why);
}

/// Comments become blanks, so that lines keep their numbers.
std::string WithoutComments(const std::string& shader) {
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

/// Goes through the text once, copies it, has each loop ask whether it may go on, and notes who
/// calls whom.
class Writer {
 public:
  explicit Writer(const std::string& text) : text_(text) {}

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
    for (const auto& [function, called] : called_) CallsOf(function);
    return written_;
  }

 private:
  /// Which lines count isn't known here. So an #if may only be about whole statements or functions:
  /// else a loop or a call could be read as something other than it is.
  void TakeDirective() {
    const std::size_t start = at_;
    at_ = std::min(text_.find('\n', at_), text_.size());
    written_.append(text_, start, at_ - start);
    const auto word = text_.find_first_not_of(" \t", start + 1);
    if (word >= at_) return;
    const std::string kind = text_.substr(word, 2);
    if (kind != "if" && kind != "el" && kind != "en") {
      Refuse("a # but for #if, #ifdef, #else and #endif");
    }
    if (kind == "if") ifs_.push_back(depth_);
    const bool isBetween = brackets_ == 0 && (last_ == ';' || last_ == '{' || last_ == '}');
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
    last_ = word.back();
    if (word == "GoesOn" || word == "roundsSoFar") Refuse("the name " + word);
    const auto next = text_.find_first_not_of(" \t\r\n", at_);
    if (next == text_.npos || text_[next] != '(') return;
    if (word == "while") return AddTo(next, ')');
    if (word == "for") return AddTo(text_.find(';', next), ';');
    if (depth_ == 0) {
      if (brackets_ == 0) function_ = word;
    } else {
      called_[function_].push_back(word);
    }
  }

  /// To the condition that lies between two signs, and may be nothing in a "for".
  void AddTo(std::size_t opening, char closing) {
    if (opening == text_.npos) Refuse("a loop without a condition");
    std::size_t end = opening + 1;
    for (int open = 0; end < text_.size() && (open > 0 || text_[end] != closing); ++end) {
      if (text_[end] == '(') ++open;
      if (text_[end] == ')') --open;
    }
    const bool isEmpty = text_.find_first_not_of(" \t\r\n", opening + 1) == end;
    added_[opening + 1] += isEmpty ? "GoesOn()" : "GoesOn() && (";
    if (!isEmpty) added_[end] += ")";
  }

  void TakeSign() {
    const char sign = text_[at_++];
    written_ += sign;
    if (sign == '{') ++depth_;
    if (sign == '}') --depth_;
    if (sign == '(') ++brackets_;
    if (sign == ')') --brackets_;
    if (depth_ < (ifs_.empty() ? 0 : ifs_.back())) Refuse("a } that closes nothing");
    if (!std::isspace(static_cast<unsigned char>(sign))) last_ = sign;
  }

  /// All that one call leads to.
  int CallsOf(const std::string& function) {
    const auto called = called_.find(function);
    if (called == called_.end()) return 1;
    const auto [known, isNew] = calls_.try_emplace(function, kMostCalls);  // if it comes to itself
    if (!isNew) return known->second;
    int calls = 1;
    for (const auto& each : called->second) {
      calls += CallsOf(each);
      if (calls > kMostCalls) Refuse("so many calls as " + function);
    }
    return known->second = calls;
  }

  const std::string& text_;
  std::string written_;
  std::size_t at_ = 0;
  int depth_ = 0;                             // of braces
  int brackets_ = 0;                          // that are open
  char last_ = ';';                           // but for blanks
  std::vector<int> ifs_;                      // how deep each that is open stands
  std::map<std::size_t, std::string> added_;  // before that place
  std::string function_;                      // in which it is
  std::map<std::string, std::vector<std::string>> called_;
  std::map<std::string, int> calls_;
};

}  // namespace

std::string WithAnEnd(const std::string& shader) {
  if (shader.size() > kLongest) Refuse("so long a text");
  const std::string text = WithoutComments(shader);
  if (text.find('\\') != text.npos) Refuse("a backslash");  // a word could go on after it
  return std::string(kStart) + Writer(text).Write();
}

}  // namespace engine
