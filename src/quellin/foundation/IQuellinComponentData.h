#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "quellin/foundation/Entity.h"
#include "quellin/foundation/IEntityMapper.h"
#include "quellin/foundation/SimulationFrame.h"

namespace quellin {

class IQuellinComponentData;

/// Component records are shared between changes until somebody clones them. The schema makes them
/// with RentShared().
using ComponentData = std::shared_ptr<IQuellinComponentData>;

/// The values of one replicated component of an entity, or those of them that have changed. The
/// schema has one class for each component.
class IQuellinComponentData {
 public:
  std::uint32_t fieldsMask = 0;   // the fields that this record carries, one bit each
  std::uint32_t stoppedMask = 0;  // those whose value has come to rest

  virtual ~IQuellinComponentData() = default;

  // What the schema says about the component.
  virtual std::uint32_t GetComponentType() const = 0;
  virtual int PriorityLevel() const = 0;
  virtual int GetComponentOrder() const = 0;  // lower ones are sent first
  virtual bool IsSendOrdered() const = 0;     // its changes must arrive in order
  virtual bool IsWorldPositionComponent() const = 0;
  virtual std::uint32_t InitialFieldsMask() const = 0;  // the bits of all fields
  virtual int GetFieldCount() const = 0;
  virtual bool HasFields() const { return GetFieldCount() > 0; }
  virtual bool HasRefFields() const = 0;  // some fields hold entities

  /// Takes over what a newer record of the same component carries: values, frames and masks.
  virtual void MergeWith(const IQuellinComponentData& newer) = 0;
  virtual ComponentData Clone() const = 0;

  /// The earliest frame among the fields that are carried and have one.
  virtual std::optional<AbsoluteSimulationFrame> GetMinSimulationFrame() const = 0;
  virtual std::span<const std::int64_t> GetSimulationFrames() const = 0;
  /// Stamps all fields that have a frame, which are then carried.
  virtual void ResetFrame(AbsoluteSimulationFrame frame) = 0;

  /// Adds the entities that fields hold.
  virtual void GetEntityRefs(std::vector<Entity>& refs) const = 0;
  /// Returns the mask of the fields that held the entity; they are then carried.
  virtual std::uint32_t ReplaceReferences(Entity fromEntity, Entity toEntity) = 0;
  /// Translate all entities. One that is not known keeps its value; the first error is returned.
  virtual IEntityMapper::Error MapToAbsolute(IEntityMapper& mapper) = 0;
  virtual IEntityMapper::Error MapToRelative(IEntityMapper& mapper) = 0;

  virtual std::string ToString() const = 0;
  /// What it carries, for people who read along.
  virtual std::string InWords() const { return ToString(); }
};

/// What the schema tells about component types.
class IComponentInfo {
 public:
  virtual ~IComponentInfo() = default;
  virtual bool IsSendOrderedComponent(std::uint32_t componentID) const = 0;
};

}  // namespace quellin
