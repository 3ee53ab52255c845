/*
 * Holds a JSON value in a variant and answers lookups without failing: a wrong kind, name or index
 * leads to a shared static empty value, so the returned reference stays valid. Changing is
 * stricter, as Set and Add turn null into a container but throw std::bad_variant_access on other
 * wrong kinds.
 */
#include "engine/json/Json.h"

#include "engine/text/Numbers.h"

namespace engine {
namespace {

/// The last member of each name, in the place of the first.
void DropRepeated(Json::Object& members) {
  // The views stay good because just the values are moved, not the names.
  std::unordered_map<std::string_view, std::size_t> places;
  std::vector<bool> repeated(members.size());
  bool any = false;
  for (std::size_t i = 0; i < members.size(); ++i) {
    const auto [place, isNew] = places.try_emplace(members[i].name, i);
    if (isNew) continue;
    // With a: 1, b: 2, a: 3 this leaves a: 3, b: 2.
    members[place->second].value = std::move(members[i].value);
    any = repeated[i] = true;
  }
  if (!any) return;
  std::size_t i = 0;
  // Relies on being asked once per member, front to back; i is shared by reference.
  std::erase_if(members, [&](const auto&) { return repeated[i++]; });
}

}  // namespace

Json::Json() = default;
Json::Json(const Json&) = default;
Json::Json(Json&&) noexcept = default;
Json& Json::operator=(const Json&) = default;
Json& Json::operator=(Json&&) noexcept = default;
Json::~Json() = default;

Json::Json(std::int64_t value) : value_(value) {}
Json::Json(std::uint64_t value) : value_(value) {
  // A 5 is stored as signed whichever whole type it came from, so equal whole numbers compare
  // equal.
  if (std::in_range<std::int64_t>(value)) value_ = static_cast<std::int64_t>(value);
}
Json::Json(float value) : Json(static_cast<double>(value)) {
  // 0.1f widens to about 0.10000000149; going through its text gives 0.1.
  if (const auto read = ParseNumber<double>(ToText(value))) value_ = *read;
}

Json::Json(Object value) {
  DropRepeated(value);
  value_ = std::move(value);
}

std::string Json::Text() const {
  if (IsNull()) return "";
  if (const auto* text = As<std::string>()) return *text;
  if (const auto* flag = As<bool>()) return ToText(*flag);
  return WriteJson(*this);
}

const Json::List& Json::Items() const {
  static const List none;
  const auto* items = As<List>();
  return items ? *items : none;
}

const Json::Object& Json::Members() const {
  static const Object none;
  const auto* members = As<Object>();
  return members ? *members : none;
}

const Json& Json::operator[](std::size_t index) const {
  static const Json null;
  const auto& items = Items();
  return index < items.size() ? items[index] : null;
}

const Json& Json::operator[](std::string_view name) const {
  static const Json null;
  const Json* value = Find(name);
  return value ? *value : null;
}

const Json* Json::Find(std::string_view name) const {
  for (const auto& member : Members()) {
    if (member.name == name) return &member.value;
  }
  return nullptr;
}

void Json::Set(std::string_view name, Json value) {
  if (IsNull()) value_ = Object{};
  if (auto* present = const_cast<Json*>(Find(name))) {
    *present = std::move(value);
  } else {
    std::get<Object>(value_).push_back({std::string(name), std::move(value)});
  }
}

void Json::Add(Json value) {
  if (IsNull()) value_ = List{};
  std::get<List>(value_).push_back(std::move(value));
}

bool operator==(const Json& a, const Json& b) {
  // Kinds are compared first, so 1 and 1.0 differ, as do objects with their members in another
  // order.
  return a.value_ == b.value_;
}

}  // namespace engine
