#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "quellin/foundation/QuellinJson.h"

namespace quellin::periphery::lobbies {

/// The slots under which a LobbyFilter finds an attribute.
enum class IntAttributeIndex { n1, n2, n3, n4, n5 };
BOOST_DESCRIBE_ENUM(IntAttributeIndex, n1, n2, n3, n4, n5)
enum class StringAttributeIndex { s1, s2, s3, s4, s5 };
BOOST_DESCRIBE_ENUM(StringAttributeIndex, s1, s2, s3, s4, s5)

/// How the cloud makes one value of those of all players.
enum class IntAggregator { None, Sum, Avg, Min, Max, Owner };
BOOST_DESCRIBE_ENUM(IntAggregator, None, Sum, Avg, Min, Max, Owner)
enum class StringAggregator { None, Owner };
BOOST_DESCRIBE_ENUM(StringAggregator, None, Owner)

/// A whole number or a text that the cloud keeps with a lobby, or with one of its players.
struct CloudAttribute {
  CloudAttribute() = default;
  CloudAttribute(std::string key, std::int64_t value, std::optional<bool> isPublic = {});
  CloudAttribute(std::string key, std::string value, std::optional<bool> isPublic = {});
  CloudAttribute(std::string key, std::int64_t value, IntAttributeIndex index,
                 IntAggregator aggregate, std::optional<bool> isPublic = {});
  CloudAttribute(std::string key, std::string value, StringAttributeIndex index,
                 StringAggregator aggregate, std::optional<bool> isPublic = {});

  /// Asking for the wrong kind is logged, and gives 0 or "".
  std::int64_t GetLongValue() const;
  /// None when there is no value at all.
  std::optional<std::string> GetStringValue() const;

  std::string key;
  engine::Json value;
  std::optional<bool> isPublic;
  NullableText index;
  NullableText aggregate;

  static constexpr engine::JsonName jsonNames[] = {
      {"value", "val"}, {"isPublic", "pub"}, {"index", "idx"}, {"aggregate", "aggr"}};
  bool operator==(const CloudAttribute& other) const;
};
BOOST_DESCRIBE_STRUCT(CloudAttribute, (), (key, value, isPublic, index, aggregate))

using CloudAttributes = std::vector<CloudAttribute>;

/// The first one with a key.
std::optional<CloudAttribute> FindAttribute(const CloudAttributes& attributes,
                                            std::string_view key);

/// A changed attribute keeps its place, new ones come last, and none is removed. Of two changes of
/// a stored one, the first counts.
void MergeAttributes(CloudAttributes& stored, CloudAttributes changes);

}  // namespace quellin::periphery::lobbies
