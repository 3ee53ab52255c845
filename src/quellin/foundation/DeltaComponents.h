#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "quellin/foundation/ComponentUpdates.h"

namespace quellin {

/// How an entity's components changed: those with new values and those that were removed.
class DeltaComponents {
 public:
  std::optional<UtcTime> orderedUpdateTime;  // while a change sent in order is not acknowledged

  explicit DeltaComponents(std::size_t capacity = 0);

  ComponentUpdates& Updates() { return updates_; }
  const ComponentUpdates& Updates() const { return updates_; }
  const std::vector<std::uint32_t>& Destroys() const { return destroys_; }
  std::size_t Count() const { return updates_.Count() + destroys_.size(); }

  void UpdateComponent(const ComponentChange& change);
  void UpdateComponents(const ComponentUpdates& updates);
  void RemoveComponent(std::uint32_t componentType);
  void RemoveComponents(std::span<const std::uint32_t> componentTypes);

  /// Folds a newer delta into this one.
  void Merge(const DeltaComponents& newer);
  /// Takes out what a newer delta carries too.
  void Subtract(const DeltaComponents& newer);
  /// Adds clones of another delta's records.
  void CloneFrom(const DeltaComponents& other);
  void Reset();

  bool ContainsOrderedComponent(const IComponentInfo& componentInfo) const;
  bool HasUnackedOrderedComponents() const { return orderedUpdateTime.has_value(); }
  std::string ToString() const;

 private:
  ComponentUpdates updates_;
  std::vector<std::uint32_t> destroys_;  // each type once
};

}  // namespace quellin
