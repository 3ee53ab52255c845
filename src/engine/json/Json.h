#pragma once
#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace engine {

/// A value of a JSON document. Whole numbers are exact over 64 bits. Objects keep the order of
/// their members; of a repeated name the later value wins. Looking for what is not there gives
/// null, so a path can be followed in one go: `answer["data"]["id"]`.
class Json {
 public:
  struct Member;
  using List = std::vector<Json>;
  using Object = std::vector<Member>;

  Json();
  Json(std::nullptr_t) : Json() {}
  Json(std::same_as<bool> auto value) : value_(value) {}
  Json(std::int64_t value);
  Json(std::uint64_t value);
  template <std::integral Whole>
    requires(!std::same_as<Whole, bool>)
  Json(Whole value)
      : Json(static_cast<std::conditional_t<std::is_signed_v<Whole>, std::int64_t, std::uint64_t>>(
            value)) {}
  Json(double value) : value_(value) {}
  Json(float value);  // keeps what it reads like: 0.1f is 0.1
  Json(std::string value) : value_(std::move(value)) {}
  Json(std::string_view value) : value_(std::string(value)) {}
  Json(const char* value) : value_(std::string(value)) {}
  Json(List value) : value_(std::move(value)) {}
  Json(Object value);

  // Not inline: every record that is read or written would be built with a copy of them.
  Json(const Json&);
  Json(Json&&) noexcept;
  Json& operator=(const Json&);
  Json& operator=(Json&&) noexcept;
  ~Json();

  bool IsNull() const { return value_.index() == 0; }
  bool IsObject() const { return As<Object>(); }
  bool IsList() const { return As<List>(); }

  /// The value if it is of this kind: bool, std::int64_t, std::uint64_t (only beyond the signed
  /// range), double, std::string, List or Object. Otherwise none.
  template <class Kind>
  const Kind* As() const {
    return std::get_if<Kind>(&value_);
  }

  /// The value as a text: without quotes, 5 as "5", flags as "True" and "False", null as "",
  /// objects and lists as their JSON.
  std::string Text() const;

  /// None unless it is a list, or an object.
  const List& Items() const;
  const Object& Members() const;

  const Json& operator[](std::size_t index) const;
  const Json& operator[](std::string_view name) const;
  /// Tells a member that is null from one that is missing. Looks through all members.
  const Json* Find(std::string_view name) const;

  /// Makes a member, or gives it another value. Null becomes an object first.
  void Set(std::string_view name, Json value);
  /// Adds to a list. Null becomes a list first.
  void Add(Json value);

  friend bool operator==(const Json&, const Json&);

 private:
  std::variant<std::monostate, bool, std::int64_t, std::uint64_t, double, std::string, List, Object>
      value_;
};

struct Json::Member {
  std::string name;
  Json value;

  friend bool operator==(const Member&, const Member&) = default;
};

/// A text that is no JSON. Says where.
class JsonError : public std::runtime_error {
 public:
  JsonError(const std::string& what, int line, int column);

  int line;  // from 1
  int column;
};

/// Reads a whole text. Throws JsonError for bad syntax, more than 500 levels or more than 256 MiB.
Json ParseJson(std::string_view text);
/// Reads the first value, takes it off the text and does not mind what follows.
Json TakeJson(std::string_view& text);

enum class JsonStyle { Compact, Indented };
/// What JSON cannot say (infinite, not a number) is written as null.
std::string WriteJson(const Json& json, JsonStyle style = JsonStyle::Compact);

}  // namespace engine
