/*
 * Reads and writes records, lists and plain values without knowing the types of fields and items:
 * these arrive as untyped pointers, and their Access functions lead back to the typed JsonForm,
 * which may call in here again for nested values. Each member or item being read puts a Step on
 * the reader, so that a problem names its place. A part that does not fit is passed over, while
 * its record or list still counts as read.
 */
#include "engine/json/JsonForm.h"

#include "engine/math/Scalar.h"
#include "engine/text/Numbers.h"

namespace engine {
namespace {

template <std::integral Whole>
std::optional<Whole> Converted(std::integral auto value) {
  // 300 gives none for std::int8_t, and -1 gives none for an unsigned type.
  if (!std::in_range<Whole>(value)) return std::nullopt;
  return static_cast<Whole>(value);
}

/// Fractions lose what lies behind the point.
template <std::integral Whole>
std::optional<Whole> Converted(double value) {
  const auto whole = ToInteger<Whole>(value);
  // 2.9 differs from 2 by 0.9 and passes. 300 for std::uint8_t is at least 45 off whatever fits,
  // and not-a-number fails the comparison, so both give none.
  if (std::abs(value - static_cast<double>(whole)) < 1) return whole;
  return std::nullopt;
}

template <std::floating_point Fraction>
std::optional<Fraction> Converted(auto value) {
  // Infinity is refused, as is 1e39 for a float; not-a-number passes, because it compares as
  // false.
  if (std::abs(static_cast<double>(value)) > std::numeric_limits<Fraction>::max()) return {};
  return static_cast<Fraction>(value);
}

template <class Number>
std::optional<Number> NumberIn(const Json& json) {
  if (const auto* number = json.As<std::int64_t>()) return Converted<Number>(*number);
  if (const auto* number = json.As<std::uint64_t>()) return Converted<Number>(*number);
  if (const auto* number = json.As<double>()) return Converted<Number>(*number);
  const auto* text = json.As<std::string>();
  if (!text) return std::nullopt;
  // Tried first because a double would spoil long whole numbers: 9007199254740993 would become
  // 9007199254740992.
  if (const auto exact = ParseNumber<Number>(*text)) return exact;
  const auto number = ParseNumber<double>(*text);
  return number ? Converted<Number>(*number) : std::nullopt;
}

}  // namespace

bool ReadFields(JsonReader& reader, const Json& json, std::span<const JsonField> fields) {
  if (json.IsNull()) return false;
  if (!json.IsObject()) return reader.Problem("expected an object");
  for (const auto& [name, value] : json.Members()) {
    // Taken before the search, so that WhenUnknown can ask for the path of this member too.
    const JsonReader::Step step(reader, name);
    const auto field = std::find_if(fields.begin(), fields.end(), [&](const JsonField& field) {
      return reader.Matches(name, field.name);
    });
    if (field == fields.end()) {
      reader.WhenUnknown();
    } else {
      field->access->read(reader, value, field->value);
    }
  }
  return true;
}

Json WriteFields(std::span<const JsonField> fields) {
  Json::Object members;
  members.reserve(fields.size());
  for (const auto& field : fields) {
    members.push_back({field.name, field.access->write(field.value)});
  }
  return members;
}

bool ReadItems(JsonReader& reader, const Json& json, const JsonField::Access& access,
               std::size_t size, void* list, void* (*make)(void* list, std::size_t count)) {
  if (!json.IsNull() && !json.IsList()) return reader.Problem("expected a list");
  const auto& items = json.Items();
  // For null there are no items, so make is asked for 0 values and the list ends up empty.
  auto* values = static_cast<std::byte*>(make(list, items.size()));
  for (std::size_t i = 0; i < items.size(); ++i) {
    const JsonReader::Step step(reader, i);
    // With a size of 12, item 2 lies at byte 24.
    access.read(reader, items[i], values + i * size);
  }
  return true;
}

Json WriteItems(const void* first, std::size_t count, std::size_t size,
                const JsonField::Access& access) {
  const auto* values = static_cast<const std::byte*>(first);
  Json::List items;
  items.reserve(count);
  for (std::size_t i = 0; i < count; ++i) items.push_back(access.write(values + i * size));
  return items;
}

bool JsonForm<bool>::Read(JsonReader& reader, const Json& json, bool& value) {
  if (json.IsNull()) return false;
  const auto* flag = json.As<bool>();
  if (!flag) return reader.Problem("expected true or false");
  value = *flag;
  return true;
}

bool JsonForm<std::string>::Read(JsonReader& reader, const Json& json, std::string& value) {
  // As gives a pointer, so false is refused as well as true. Null passes and becomes an empty
  // text.
  if (json.As<bool>() || json.IsList() || json.IsObject()) return reader.Problem("expected a text");
  value = json.Text();
  return true;
}

template <class Number>
bool ReadNumber(JsonReader& reader, const Json& json, Number& value) {
  if (json.IsNull()) return false;
  const auto number = NumberIn<Number>(json);
  if (!number) return reader.Problem("expected a number of its range");
  value = *number;
  return true;
}

// The body of ReadNumber is seen just here, so a further number type needs its own line or it will
// not link.
template bool ReadNumber(JsonReader&, const Json&, std::int8_t&);
template bool ReadNumber(JsonReader&, const Json&, std::uint8_t&);
template bool ReadNumber(JsonReader&, const Json&, std::int16_t&);
template bool ReadNumber(JsonReader&, const Json&, std::uint16_t&);
template bool ReadNumber(JsonReader&, const Json&, std::int32_t&);
template bool ReadNumber(JsonReader&, const Json&, std::uint32_t&);
template bool ReadNumber(JsonReader&, const Json&, std::int64_t&);
template bool ReadNumber(JsonReader&, const Json&, std::uint64_t&);
template bool ReadNumber(JsonReader&, const Json&, float&);
template bool ReadNumber(JsonReader&, const Json&, double&);

}  // namespace engine
