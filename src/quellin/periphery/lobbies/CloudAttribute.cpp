/*
 * Builds, reads, compares and merges the attributes of lobbies and their players. A value is kept
 * as JSON, so the getters check its kind when asked. The constructors with an index build on the
 * plain ones and then add the texts for slot and aggregate.
 */
#include "quellin/periphery/lobbies/CloudAttribute.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/text/Texts.h"

namespace quellin::periphery::lobbies {
namespace {

template <class Aggregator>
NullableText AggregateText(Aggregator aggregator) {
  // None gives no text at all rather than the word "none".
  if (aggregator == Aggregator::None) return std::nullopt;
  return engine::ToLower(engine::ToText(aggregator));
}

}  // namespace

CloudAttribute::CloudAttribute(std::string key, std::int64_t value, std::optional<bool> isPublic)
    : key(std::move(key)), value(value), isPublic(isPublic) {}

CloudAttribute::CloudAttribute(std::string key, std::string value, std::optional<bool> isPublic)
    : key(std::move(key)), value(std::move(value)), isPublic(isPublic) {}

CloudAttribute::CloudAttribute(std::string key, std::int64_t value, IntAttributeIndex index,
                               IntAggregator aggregate, std::optional<bool> isPublic)
    : CloudAttribute(std::move(key), value, isPublic) {
  // The parameter hides the field of the same name, hence this->.
  this->index = engine::ToText(index);
  this->aggregate = AggregateText(aggregate);
}

CloudAttribute::CloudAttribute(std::string key, std::string value, StringAttributeIndex index,
                               StringAggregator aggregate, std::optional<bool> isPublic)
    : CloudAttribute(std::move(key), std::move(value), isPublic) {
  this->index = engine::ToText(index);
  this->aggregate = AggregateText(aggregate);
}

std::int64_t CloudAttribute::GetLongValue() const {
  if (const auto* number = value.As<std::int64_t>()) return *number;
  engine::LogError("Invalid Cast: Attribute " + key + " is not a long value.");
  return 0;
}

std::optional<std::string> CloudAttribute::GetStringValue() const {
  // A missing value is no error and is not logged, so a caller can tell it from the "" that a
  // number gives.
  if (value.IsNull()) return std::nullopt;
  if (const auto* text = value.As<std::string>()) return *text;
  engine::LogError("Invalid Cast: Attribute " + key + " is not a string value.");
  return "";
}

bool CloudAttribute::operator==(const CloudAttribute& other) const {
  // Compares the JSON forms, so the number 1 and the text "1" differ.
  return engine::ToJson(*this) == engine::ToJson(other);
}

std::optional<CloudAttribute> FindAttribute(const CloudAttributes& attributes,
                                            std::string_view key) {
  const auto found = std::ranges::find(attributes, key, &CloudAttribute::key);
  if (found == attributes.end()) return std::nullopt;
  // Returns a copy, so changing it leaves the list as it was.
  return *found;
}

// Stored a=1, b=2 with the changes b=3, c=4, b=5 becomes a=1, b=3, c=4. The changes are taken by
// value because used ones are struck out on the way.
void MergeAttributes(CloudAttributes& stored, CloudAttributes changes) {
  for (auto& attribute : stored) {
    const auto change = FindAttribute(changes, attribute.key);
    if (!change) continue;
    attribute = *change;
    // Strikes out all changes of this key, else they would be appended below as new. The key
    // compared is that of the copy, which the erasing cannot touch.
    std::erase_if(changes, [&](const CloudAttribute& used) { return used.key == change->key; });
  }
  stored.insert(stored.end(), changes.begin(), changes.end());
}

}  // namespace quellin::periphery::lobbies
