/*
 * Turns a value of whatever kind into a float chosen by name. GetNumber visits the variant with
 * NumberOf, whose overload for the kind lists names with their numbers, and Find picks the one
 * asked for.
 */
#include "quellin/bindings/ValueNumbers.h"

#include <concepts>
#include <initializer_list>
#include <utility>

#include "engine/text/Texts.h"

namespace quellin::bindings {
namespace {

using Numbers = std::initializer_list<std::pair<std::string_view, float>>;

// Names have to match exactly: "x" finds nothing in a vector, whose entry is "X". The list lives
// only as long as the call, so the number is returned as a copy.
std::optional<float> Find(std::string_view name, Numbers numbers) {
  for (const auto& [each, number] : numbers) {
    if (each == name) return number;
  }
  return {};
}

struct NumberOf {
  std::string_view name;

  // Takes bool and characters too: true gives 1 and 'A' gives 65. Large integers are rounded, as
  // 16777217 becomes 16777216.
  std::optional<float> operator()(std::integral auto value) const {
    return Find(name, {{"", static_cast<float>(value)}});
  }
  std::optional<float> operator()(std::floating_point auto value) const {
    return Find(name, {{"", static_cast<float>(value)}});
  }
  std::optional<float> operator()(ClientID value) const { return (*this)(value.id); }
  std::optional<float> operator()(Entity value) const { return (*this)(value.index); }
  std::optional<float> operator()(const interpolation::Text& value) const {
    // Counted in UTF-16 units, so most emoji count as 2. A null text has length 0.
    const auto length = value ? engine::ToUtf16(*value).size() : 0;
    return Find(name, {{"length", static_cast<float>(length)}});
  }
  std::optional<float> operator()(const interpolation::Bytes& value) const {
    return Find(name, {{"length", static_cast<float>(value ? value->size() : 0)}});
  }
  std::optional<float> operator()(const engine::Vector2& value) const {
    return Find(name, {{"X", value.x}, {"Y", value.y}, {"magnitude", Length(value)}});
  }
  std::optional<float> operator()(const engine::Vector3& value) const {
    return Find(name,
                {{"X", value.x}, {"Y", value.y}, {"Z", value.z}, {"magnitude", Length(value)}});
  }
  std::optional<float> operator()(const engine::Color& value) const {
    return Find(name, {{"R", value.r}, {"G", value.g}, {"B", value.b}, {"A", value.a}});
  }
  std::optional<float> operator()(const engine::Quaternion& value) const {
    // Worked out on each call, even if only a quaternion component is wanted.
    const engine::Vector3 angles = EulerAngles(value);
    return Find(name, {{"quaternion X", value.x},
                       {"quaternion Y", value.y},
                       {"quaternion Z", value.z},
                       {"quaternion W", value.w},
                       {"euler X", angles.x},
                       {"euler Y", angles.y},
                       {"euler Z", angles.z},
                       {"angle from identity", Angle(value, engine::Quaternion::identity)}});
  }
};

}  // namespace

std::optional<float> GetNumber(const interpolation::UntypedValue& value, std::string_view name) {
  return std::visit(NumberOf{name}, value);
}

}  // namespace quellin::bindings
