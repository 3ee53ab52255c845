/*
 * Lets an assistant call a method of an engine object by name with JSON arguments. One table maps
 * each parameter type to the schema type that is announced and to the function that converts what
 * arrives, so the two can't drift apart. A call resolves the method, converts one argument for
 * each parameter in order and hands them to the engine. Values that don't fit end in an exception.
 */
#include "assistant/EngineToolInfo.h"

#include <algorithm>
#include <stdexcept>

#include "engine/math/Scalar.h"
#include "engine/text/Decimal.h"
#include "engine/text/NumberFormat.h"

namespace zevrin::assistant {

using engine::Json, engine::Value;

namespace {

[[noreturn]] void Refuse(const Json& json) {
  throw std::invalid_argument(engine::WriteJson(json) + " doesn't fit");
}

// Accepts whole numbers, fractions and texts. Anything outside the type's range is refused rather
// than wrapped: 300 for a std::uint8_t throws.
template <class Whole>
Value ToWhole(const Json& json) {
  std::optional<Whole> whole;
  if (const auto* number = json.As<std::int64_t>()) {
    if (std::in_range<Whole>(*number)) whole = static_cast<Whole>(*number);
  } else if (const auto* number = json.As<double>()) {
    const double rounded = engine::Round(*number);
    whole = engine::ToInteger<Whole>(rounded);
    // Converting back shows whether the type could hold the rounded number: 2.6 becomes 3 and
    // passes, while 300.0 doesn't survive a std::uint8_t.
    if (static_cast<double>(*whole) != rounded) whole.reset();
  } else if (const auto* text = json.As<std::string>()) {
    whole = engine::ParseNumber<Whole>(*text);
  }
  if (!whole) Refuse(json);
  return *whole;
}

// A JSON number may be held in any of three forms, so each is tried; empty means that it is no
// number at all.
std::optional<double> NumberIn(const Json& json) {
  if (const auto* number = json.As<std::int64_t>()) return static_cast<double>(*number);
  if (const auto* number = json.As<std::uint64_t>()) return static_cast<double>(*number);
  if (const auto* number = json.As<double>()) return *number;
  return std::nullopt;
}

template <class Real>
Value ToReal(const Json& json) {
  auto number = NumberIn(json);
  if (const auto* text = json.As<std::string>()) number = ParseAssistantNumber(*text);
  if (!number) Refuse(json);
  return static_cast<Real>(*number);
}

/// The call reads it from a text with a point.
Value ToDecimal(const Json& json) {
  // Only a text takes the way through double, and with it double's precision; it may be written in
  // the user's culture.
  return json.As<std::string>() ? ToReal<double>(json).ToText() : json.Text();
}

// Any number but 0 counts as true, so 0.5 does too. Texts are left to ParseFlag, and what it
// doesn't know is refused.
Value ToFlag(const Json& json) {
  if (const auto* flag = json.As<bool>()) return *flag;
  if (const auto number = NumberIn(json)) return *number != 0;
  const auto* text = json.As<std::string>();
  const auto flag = text ? engine::ParseFlag(*text) : std::nullopt;
  if (!flag) Refuse(json);
  return *flag;
}

/// Enumerations and whatever else a text can spell are read from it by the call.
Value ToTextArgument(const Json& json) {
  const auto* fraction = json.As<double>();
  return fraction ? engine::FormatNumber(*fraction, "", engine::Culture::Current()) : json.Text();
}

struct Kind {
  std::type_index type;
  const char* schema;
  Value (*read)(const Json&);
};

// Looks for the exact type. Whatever isn't listed, such as an enumeration, is announced as
// "string" and passed on as text.
const Kind& KindOf(std::type_index type) {
  static const Kind kinds[] = {
      {typeid(std::int16_t), "integer", ToWhole<std::int16_t>},
      {typeid(std::int32_t), "integer", ToWhole<std::int32_t>},
      {typeid(std::int64_t), "integer", ToWhole<std::int64_t>},
      {typeid(std::uint8_t), "integer", ToWhole<std::uint8_t>},
      {typeid(float), "number", ToReal<float>},
      {typeid(double), "number", ToReal<double>},
      {typeid(engine::Decimal), "number", ToDecimal},
      {typeid(bool), "boolean", ToFlag},
  };
  static const Kind other{typeid(void), "string", ToTextArgument};
  const auto* found = std::ranges::find(kinds, type, &Kind::type);
  return found == std::end(kinds) ? other : *found;
}

// Unnamed parameters are called by position, "arg0", "arg1" and so on. Schema and call both take
// their names from here, so an argument sent under an announced name is found again. No method
// gives no parameters.
std::vector<engine::Parameter> NamedParameters(const engine::Operation* method) {
  auto parameters = method ? method->parameters : std::vector<engine::Parameter>();
  for (std::size_t i = 0; i < parameters.size(); ++i) {
    if (parameters[i].name.empty()) parameters[i].name = "arg" + std::to_string(i);
  }
  return parameters;
}

// An explicit null counts as left out. Then the parameter's fallback is used, and a text without
// one gets the empty value rather than "0".
Value ArgumentFor(const engine::Parameter& parameter,
                  const std::map<std::string, Json>& arguments) {
  const auto given = arguments.find(parameter.name);
  if (given != arguments.end() && !given->second.IsNull()) {
    return KindOf(parameter.type).read(given->second);
  }
  const bool isText = parameter.type == typeid(std::string);
  if (!parameter.fallback.IsNone() || isText) return parameter.fallback;
  // Zero goes through the type's own reader, giving 0, 0.0 or false as the type needs.
  return KindOf(parameter.type).read(0);
}

}  // namespace

// Gives null without a target or a known type. Of several methods with the same name the first
// registered is taken.
const engine::Operation* EngineMember::Resolve() const {
  const auto* type = target ? engine::Types::Of(*target) : nullptr;
  if (!type) return nullptr;
  const auto found = std::ranges::find(type->Operations(), method, &engine::Operation::name);
  return found == type->Operations().end() ? nullptr : &*found;
}

Value EngineMember::Call(const std::map<std::string, Json>& arguments) const {
  const auto* operation = Resolve();
  if (!operation) throw std::invalid_argument("There is no method " + method);
  std::vector<Value> values;
  // The parameters set the order and number of the values; arguments with unknown names are
  // ignored.
  for (const auto& parameter : NamedParameters(operation)) {
    values.push_back(ArgumentFor(parameter, arguments));
  }
  const engine::Hold hold(target.Get());
  return engine::Types::Call(*target, *operation, values);
}

// The order decides texts that both readings accept: the plain one wins over the user's culture.
std::optional<double> ParseAssistantNumber(std::string_view text) {
  const auto number = engine::ParseNumber<double>(text);
  return number ? number : engine::ParseNumber(text, engine::Culture::Current());
}

std::string MapTypeToJsonSchemaType(std::type_index type) {
  return KindOf(type).schema;
}

Json BuildJsonSchemaForParameters(const engine::Operation* method) {
  Json properties{Json::Object()}, required{Json::List()};
  for (const auto& parameter : NamedParameters(method)) {
    properties.Set(parameter.name, Json::Object{{"type", MapTypeToJsonSchemaType(parameter.type)}});
    // Every parameter is listed as required, even one with a fallback, although a call copes when
    // it is missing.
    required.Add(parameter.name);
  }
  return Json::Object{{"type", "object"}, {"properties", properties}, {"required", required}};
}

}  // namespace zevrin::assistant

namespace engine {

using zevrin::assistant::EngineMember;

// Reads the form of a WiredListener and keeps only its target and method name. The member is
// assigned last, so a failed read leaves it as it was.
bool JsonForm<EngineMember>::Read(JsonReader& reader, const Json& json, EngineMember& member) {
  WiredListener chosen;
  if (!JsonForm<WiredListener>::Read(reader, json, chosen)) return false;
  member = {chosen.target, chosen.call};
  return true;
}

Json JsonForm<EngineMember>::Write(const EngineMember& member) {
  return JsonForm<WiredListener>::Write({member.target, member.method, {}});
}

}  // namespace engine
