#pragma once
#include <array>
#include <bitset>
#include <cstdint>
#include <optional>

#include "quellin/foundation/Entity.h"

namespace zevrin::local {

/// Gives out the absolute ids of a room. An index comes again as late as possible, and then with
/// its next version.
class RoomEntityIDs {
 public:
  /// None when all are taken.
  std::optional<quellin::Entity> Take() {
    if (taken_.count() == kIndices - 1) return {};
    do {
      last_ = last_ % (kIndices - 1) + 1;
    } while (taken_[last_]);
    taken_.set(last_);
    return quellin::Entity{last_, versions_[last_], quellin::Entity::Absolute};
  }
  bool IsTaken(quellin::Entity entity) const {
    return entity.IsValid() && taken_[entity.index] && versions_[entity.index] == entity.version;
  }
  void Release(quellin::Entity entity) {
    taken_.reset(entity.index);
    versions_[entity.index] = entity.NextVersion();
  }

 private:
  static constexpr std::uint32_t kIndices = quellin::Entity::ClientInitialIndex;  // 0 is none

  std::bitset<kIndices> taken_;
  std::array<std::uint8_t, kIndices> versions_{};
  std::uint32_t last_ = 0;
};

}  // namespace zevrin::local
