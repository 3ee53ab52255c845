#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/json/JsonForm.h"

namespace quellin {

/// A text that may be missing, and is then null in JSON.
struct NullableText : std::optional<std::string> {
  using optional::optional;
};

/// The same for a list. One that is there may be empty.
template <class T>
struct NullableList : std::optional<std::vector<T>> {
  using std::optional<std::vector<T>>::optional;
  NullableList(std::initializer_list<T> elements) : NullableList(std::vector<T>(elements)) {}
};

/// JSON as the replication layer's servers and files have it. Members of another kind than the
/// record's field are an error, unknown ones are passed over, and the letter case of names does not
/// matter.
class QuellinJson {
 public:
  template <class T>
  static std::string SerializeObject(const T& value,
                                     engine::JsonStyle style = engine::JsonStyle::Compact) {
    return engine::WriteJson(engine::ToJson(value), style);
  }

  /// Reads the first value of the text; what follows it does not matter. Throws std::runtime_error
  /// for bad JSON, for what does not fit, and for null.
  template <class T>
  static T DeserializeObject(std::string_view text) {
    Reader reader;
    return DeserializeObject<T>(text, reader);
  }

  /// Derive from this one to bear what does not fit.
  class Reader : public engine::JsonReader {
   public:
    bool Matches(std::string_view member, std::string_view field) const override;

   protected:
    void WhenProblem(const std::string& problem) override;
  };
  template <class T>
  static T DeserializeObject(std::string_view text, Reader& reader) {
    T value{};
    engine::FromJson(Parse(text), value, reader);
    return value;
  }

 private:
  static engine::Json Parse(std::string_view text);
};

}  // namespace quellin

template <>
struct engine::JsonForm<quellin::NullableText> : JsonForm<std::optional<std::string>> {
  static Json Write(const quellin::NullableText& value) { return value ? Json(*value) : Json(); }
};
template <class T>
struct engine::JsonForm<quellin::NullableList<T>> : JsonForm<std::optional<std::vector<T>>> {};
