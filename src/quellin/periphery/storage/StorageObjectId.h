#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <string>
#include <vector>

#include "engine/text/Culture.h"
#include "quellin/foundation/Text.h"

namespace quellin::periphery::storage {

/// Names an object in the cloud's storage: `{"level", 42}`. Both parts are the application's
/// choice; numbers, dates and the like count as their text, which is the same in every language.
struct StorageObjectId {
  static constexpr std::size_t MaxLength = 4096;  // of each part; not checked here

  StorageObjectId() = default;
  StorageObjectId(const auto& type, const auto& id) : type(PartText(type)), id(PartText(id)) {}

  std::string ToString() const { return type + '/' + id; }
  friend bool operator==(const StorageObjectId&, const StorageObjectId&) = default;

  std::string type;
  std::string id;

 private:
  static std::string PartText(const auto& part) {
    if constexpr (requires { ToText(part, engine::Culture::Invariant()); }) {
      return ToText(part, engine::Culture::Invariant());
    } else {
      return TextOf(part);
    }
  }
};
BOOST_DESCRIBE_STRUCT(StorageObjectId, (), (type, id))

using StorageObjectIds = std::vector<StorageObjectId>;

}  // namespace quellin::periphery::storage

template <>
struct std::hash<quellin::periphery::storage::StorageObjectId> {
  std::size_t operator()(const quellin::periphery::storage::StorageObjectId& id) const {
    return std::hash<std::string>()(id.ToString());
  }
};
