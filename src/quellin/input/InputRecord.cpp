/*
 * Gives fields their rest values, prints records, and compares them in the way by which
 * InputBuffer's default comparer tells changes and mispredictions.
 */
#include "quellin/input/InputRecord.h"

#include <algorithm>
#include <concepts>

#include "quellin/foundation/Text.h"

namespace quellin::input {
namespace {

using interpolation::Text, interpolation::UntypedValue;

template <class T>
T RestOf() {
  // A rotation rests at the identity; the other kinds rest at what T() gives, such as false, 0 or
  // a null text.
  if constexpr (std::same_as<T, engine::Quaternion>) return {0, 0, 0, 1};
  return T();
}

// Texts are shared pointers, so they are compared by content, and a null one equals an empty one.
bool IsSame(const UntypedValue& a, const UntypedValue& b) {
  const auto *textA = std::get_if<Text>(&a), *textB = std::get_if<Text>(&b);
  if (!textA || !textB) return a == b;
  const auto view = [](const Text& text) { return text ? std::string_view(*text) : ""; };
  return view(*textA) == view(*textB);
}

bool IsAtRest(const UntypedValue& value) {
  return std::visit([&]<class T>(const T&) { return IsSame(value, RestOf<T>()); }, value);
}

}  // namespace

UntypedValue Field::Rest() const {
  switch (type) {
    case Type::Axis2D:
      return engine::Vector2();
    case Type::Button:
      return false;
    case Type::Axis:
      return 0.0f;
    case Type::String:
      return Text();
    case Type::Axis3D:
      return engine::Vector3();
    case Type::Rotation:
      return RestOf<engine::Quaternion>();
    case Type::Integer:
      break;
  }
  return std::int32_t{0};
}

// A missing tail counts as rest: {true} equals {true, 0.0f}, but not {true, 1.0f}. After the early
// return, at most one side has values left.
bool InputRecord::operator==(const InputRecord& other) const {
  const auto [mine, others] = std::ranges::mismatch(values, other.values, IsSame);
  if (mine != values.end() && others != other.values.end()) return false;
  return std::all_of(mine, values.end(), IsAtRest) &&
         std::all_of(others, other.values.end(), IsAtRest);
}

std::string InputRecord::ToString() const {
  std::vector<std::string> texts;
  for (const auto& value : values) {
    texts.push_back(std::visit([](const auto& each) { return TextOf(each); }, value));
  }
  return JoinText(texts, "; ");
}

}  // namespace quellin::input
