#pragma once
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "local/replication/RoomEntityIDs.h"
#include "quellin/foundation/IEntityMapper.h"

namespace zevrin::local {

/// What one client calls the entities of its room. Those that it makes go by ids of its own, all
/// others by the room's.
///
/// Since packets get lost, it may speak of an entity before it has been heard to make it. The
/// entity's absolute id is then set aside, so that others can be told, and wait for the entity.
class ClientEntityIDs final : public quellin::IEntityMapper {
 public:
  explicit ClientEntityIDs(RoomEntityIDs& room) : room_(room) {}
  ~ClientEntityIDs() override;
  ClientEntityIDs(const ClientEntityIDs&) = delete;
  ClientEntityIDs& operator=(const ClientEntityIDs&) = delete;

  /// The client makes an entity. None when the room has no id left.
  std::optional<quellin::Entity> Add(quellin::Entity relative);
  /// The entity has gone: what the client calls it leads nowhere from now on.
  void Remove(quellin::Entity absolute);

  /// An entity that has gone becomes the invalid one.
  quellin::Entity ToAbsolute(quellin::Entity relative);
  quellin::Entity ToRelative(quellin::Entity absolute) const;

  // For records, which translate themselves.
  bool HasRelativeEntityMapped(quellin::Entity relative) const override;
  std::optional<quellin::Entity> FindAbsoluteEntity(quellin::Entity relative) const override;
  std::optional<quellin::Entity> FindRelativeEntity(quellin::Entity absolute) const override;
  Error MapToAbsoluteEntity(quellin::Entity relative, bool createEntityIfNotFound,
                            quellin::Entity& absolute) override;
  Error MapToRelativeEntity(quellin::Entity absolute, bool createEntityIfNotFound,
                            quellin::Entity& relative) override;
  Error UnmapRelativeEntity(quellin::Entity relative, std::string_view reason) override;

 private:
  RoomEntityIDs& room_;
  std::unordered_map<quellin::Entity, quellin::Entity> absolutes_;  // of the client's own
  std::unordered_map<quellin::Entity, quellin::Entity> relatives_;
  std::unordered_set<quellin::Entity> setAside_;
};

}  // namespace zevrin::local
