#include "engine/json/Json.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

class Writer {
 public:
  explicit Writer(JsonStyle style) : indented_(style == JsonStyle::Indented) {}

  std::string text;

  void Write(const Json& json) {
    if (const auto* value = json.As<std::string>()) return Quote(*value);
    if (const auto* items = json.As<Json::List>()) {
      return Enclose('[', ']', *items, [this](const Json& item) { Write(item); });
    }
    if (const auto* members = json.As<Json::Object>()) {
      return Enclose('{', '}', *members, [this](const Json::Member& member) {
        Quote(member.name);
        text += indented_ ? ": " : ":";
        Write(member.value);
      });
    }
    text += Bare(json);
  }

 private:
  static std::string Bare(const Json& json) {
    if (const auto* flag = json.As<bool>()) return *flag ? "true" : "false";
    if (const auto* number = json.As<std::int64_t>()) return ToText(*number);
    if (const auto* number = json.As<std::uint64_t>()) return ToText(*number);
    const auto* number = json.As<double>();
    return number && std::isfinite(*number) ? ToText(*number) : "null";
  }

  template <class Parts>
  void Enclose(char open, char close, const Parts& parts, auto write) {
    text += open;
    ++depth_;
    for (const auto& part : parts) {
      if (&part != &parts.front()) text += ',';
      BreakLine();
      write(part);
    }
    --depth_;
    if (!parts.empty()) BreakLine();
    text += close;
  }

  void BreakLine() {
    if (indented_) text.append("\n").append(2 * depth_, ' ');
  }

  // The reader takes valid UTF-8 only, and would refuse the whole text for one bad octet.
  void Quote(std::string_view value) {
    text += '"';
    for (const char c : ToValidUtf8(value)) {
      if (c == '"' || c == '\\') {
        text.append({'\\', c});
      } else if (static_cast<unsigned char>(c) >= 0x20) {
        text += c;
      } else {
        Escape(c);
      }
    }
    text += '"';
  }

  void Escape(char c) {
    constexpr std::string_view kShort = "\bb\tt\nn\ff\rr";
    if (const auto at = kShort.find(c); at != kShort.npos) {
      text.append({'\\', kShort[at + 1]});
    } else {
      constexpr std::string_view kDigits = "0123456789abcdef";
      text += "\\u00";
      text.append({kDigits[c >> 4], kDigits[c & 15]});
    }
  }

  bool indented_;
  int depth_ = 0;
};

}  // namespace

std::string WriteJson(const Json& json, JsonStyle style) {
  Writer writer(style);
  writer.Write(json);
  return std::move(writer.text);
}

}  // namespace engine
