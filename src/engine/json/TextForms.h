#pragma once
#include "engine/json/JsonForm.h"
#include "engine/text/DateTime.h"
#include "engine/text/Decimal.h"

namespace engine {

/// Read from any text that can be taken for a date, written as ISO 8601.
template <>
struct JsonForm<DateTime> {
  static bool Read(JsonReader& reader, const Json& json, DateTime& value);
  static Json Write(const DateTime& value);
};

/// A text, so that no place is lost; read from numbers too.
template <>
struct JsonForm<Decimal> {
  static bool Read(JsonReader& reader, const Json& json, Decimal& value);
  static Json Write(const Decimal& value);
};

}  // namespace engine
