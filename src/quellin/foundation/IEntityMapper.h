#pragma once
#include <optional>
#include <string_view>

#include "quellin/foundation/Entity.h"

namespace quellin {

/// Translates between the ids of one connection and those of the world.
class IEntityMapper {
 public:
  enum class Error { None, EntityNotFound, TooManyEntities };

  virtual ~IEntityMapper() = default;

  virtual bool HasRelativeEntityMapped(Entity relative) const = 0;
  virtual std::optional<Entity> FindAbsoluteEntity(Entity relative) const = 0;
  virtual std::optional<Entity> FindRelativeEntity(Entity absolute) const = 0;

  /// The result is set only when the answer is None.
  virtual Error MapToAbsoluteEntity(Entity relative, bool createEntityIfNotFound,
                                    Entity& absolute) = 0;
  virtual Error MapToRelativeEntity(Entity absolute, bool createEntityIfNotFound,
                                    Entity& relative) = 0;
  virtual Error UnmapRelativeEntity(Entity relative, std::string_view reason) = 0;
};

}  // namespace quellin
