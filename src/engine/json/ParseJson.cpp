// The one source that knows the outside JSON library, and builds it.
#include <boost/json/src.hpp>
// After that:
#include <boost/json/basic_parser_impl.hpp>

#include <charconv>

#include "engine/json/Json.h"
#include "engine/text/Numbers.h"

namespace engine {
namespace {

constexpr std::size_t kMaxDepth = 500;
constexpr std::size_t kMaxSize = 256 << 20;

using Error = boost::json::error_code;
using Part = boost::json::string_view;

/// Puts a document together from what the parser meets.
class Builder {
 public:
  static constexpr std::size_t max_array_size = -1;
  static constexpr std::size_t max_object_size = -1;
  static constexpr std::size_t max_string_size = -1;
  static constexpr std::size_t max_key_size = -1;

  Json document;

  bool on_document_begin(Error&) { return true; }
  bool on_document_end(Error&) { return true; }
  bool on_comment_part(Part, Error&) { return true; }
  bool on_comment(Part, Error&) { return true; }

  bool on_array_begin(Error&) { return Open(Json::List()); }
  bool on_array_end(std::size_t, Error&) { return Close<Json::List>(); }
  bool on_object_begin(Error&) { return Open(Json::Object()); }
  bool on_object_end(std::size_t, Error&) { return Close<Json::Object>(); }

  bool on_key_part(Part part, std::size_t, Error&) { return Gather(part); }
  bool on_key(Part part, std::size_t, Error&) {
    Gather(part);
    open_.back().name = TakeText();
    return true;
  }
  bool on_string_part(Part part, std::size_t, Error&) { return Gather(part); }
  bool on_string(Part part, std::size_t, Error&) {
    Gather(part);
    return Put(TakeText());
  }

  bool on_number_part(Part part, Error&) { return Gather(part); }
  bool on_int64(std::int64_t value, Part, Error&) {
    TakeText();
    return Put(value);
  }
  bool on_uint64(std::uint64_t value, Part, Error&) {
    TakeText();
    return Put(value);
  }
  bool on_double(double rough, Part part, Error&) {
    Gather(part);
    // What the library makes of it may be wrong in the last digit.
    return Put(ParseNumber<double>(TakeText()).value_or(rough));
  }
  bool on_bool(bool value, Error&) { return Put(value); }
  bool on_null(Error&) { return Put(nullptr); }

 private:
  struct Container {
    std::variant<Json::List, Json::Object> content;
    std::string name;  // of the member whose value comes next
  };

  bool Gather(Part part) {
    text_.append(part.data(), part.size());
    return true;
  }
  std::string TakeText() { return std::exchange(text_, {}); }

  template <class Content>
  bool Open(Content content) {
    open_.push_back({std::move(content), {}});
    return true;
  }
  template <class Content>
  bool Close() {
    Json value = std::get<Content>(std::move(open_.back().content));
    open_.pop_back();
    return Put(std::move(value));
  }

  bool Put(Json value) {
    if (open_.empty()) {
      document = std::move(value);
    } else if (auto& [content, name] = open_.back(); auto* items = std::get_if<0>(&content)) {
      items->push_back(std::move(value));
    } else {
      std::get<1>(content).push_back({std::move(name), std::move(value)});
    }
    return true;
  }

  std::vector<Container> open_;
  std::string text_;  // of the name, text or number being read
};

/// Returns how far it came.
std::size_t Read(std::string_view text, Json& document, Error& error) {
  boost::json::parse_options options;
  options.max_depth = kMaxDepth;
  boost::json::basic_parser<Builder> parser(options);
  const auto read = parser.write_some(false, text.data(), text.size(), error);
  document = std::move(parser.handler().document);
  return read;
}

[[noreturn]] void Fail(const std::string& what, std::string_view before) {
  const auto line = std::count(before.begin(), before.end(), '\n') + 1;
  const auto column = before.size() - (before.rfind('\n') + 1) + 1;
  throw JsonError(what, static_cast<int>(line), static_cast<int>(column));
}

/// The UTF-16 unit that an escape like \ud83d at this place stands for, or -1.
int UnitAt(std::string_view text, std::size_t place) {
  int unit = 0;
  const auto escape = text.substr(std::min(place, text.size()), 6);
  const char* end = escape.data() + escape.size();
  const bool isUnit = escape.size() == 6 && escape.starts_with("\\u") &&
                      std::from_chars(escape.data() + 2, end, unit, 16).ptr == end;
  return isUnit ? unit : -1;
}

/// Somebody may have cut a text in the middle of a character and sent half of it, as \ud83d. It
/// becomes the replacement character; everything keeps its place.
std::string MendHalves(std::string text) {
  for (std::size_t i = text.find('\\'); i != text.npos; i = text.find('\\', i)) {
    const int unit = UnitAt(text, i);
    const bool isHalf = unit >= 0xd800 && unit < 0xe000;
    const int next = isHalf ? UnitAt(text, i + 6) : 0;
    const bool isPair = isHalf && unit < 0xdc00 && next >= 0xdc00 && next < 0xe000;
    if (isHalf && !isPair) text.replace(i, 6, "\\ufffd");
    i += isPair ? 12 : 2;
  }
  return text;
}

}  // namespace

JsonError::JsonError(const std::string& what, int line, int column)
    : std::runtime_error("line " + std::to_string(line) + ", column " + std::to_string(column) +
                         ": " + what),
      line(line),
      column(column) {}

Json TakeJson(std::string_view& text) {
  if (text.size() > kMaxSize) Fail("the text is too long", "");
  Error error;
  Json document;
  auto read = Read(text, document, error);
  if (error) {
    const std::string mended = MendHalves(std::string(text));
    if (mended != text) read = Read(mended, document, error);
  }
  if (error) Fail(error.message(), text.substr(0, read));
  text.remove_prefix(read);
  return document;
}

Json ParseJson(std::string_view text) {
  constexpr std::string_view kByteOrderMark = "\xef\xbb\xbf";  // of some editors
  if (text.starts_with(kByteOrderMark)) text.remove_prefix(kByteOrderMark.size());
  std::string_view rest = text;
  Json json = TakeJson(rest);
  if (!rest.empty()) Fail("more text after the value", text.substr(0, text.size() - rest.size()));
  return json;
}

}  // namespace engine
