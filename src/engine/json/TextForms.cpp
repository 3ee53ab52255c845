#include "engine/json/TextForms.h"

#include "engine/text/DateFormat.h"

namespace engine {

bool JsonForm<DateTime>::Read(JsonReader& reader, const Json& json, DateTime& value) {
  if (json.IsNull()) return false;
  const auto date = ParseAnyDate(json.Text(), Culture::Invariant());
  if (!date) return reader.Problem("expected a date");
  value = *date;
  return true;
}

Json JsonForm<DateTime>::Write(const DateTime& value) {
  return ToRoundTripText(value);
}

bool JsonForm<Decimal>::Read(JsonReader& reader, const Json& json, Decimal& value) {
  if (json.IsNull()) return false;
  const std::string text = json.Text();
  const bool negative = text.starts_with('-');
  const auto amount = Decimal::Parse(std::string_view(text).substr(negative));
  if (!amount) return reader.Problem("expected an amount");
  value = negative ? -*amount : *amount;
  return true;
}

Json JsonForm<Decimal>::Write(const Decimal& value) {
  return ToText(value);
}

}  // namespace engine
