#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "quellin/foundation/IQuellinComponentData.h"
#include "quellin/foundation/Vector3d.h"

namespace quellin {

/// The changed fields of one component.
struct ComponentChange {
  std::uint32_t componentSerializeType;  // written as this type: another one at a distance
  ComponentData data;

  explicit ComponentChange(ComponentData record)
      : componentSerializeType(record->GetComponentType()), data(std::move(record)) {}

  /// Takes over a newer change of the same component.
  void Update(const ComponentChange& newer);
  ComponentChange Clone() const;
  std::string ToString() const;
};

/// The changes of one entity's components, one for each type, in the order in which they are sent.
/// Copies share the component records.
class ComponentUpdates {
 public:
  Vector3d floatingOrigin;  // what the entity's world position counts from

  ComponentUpdates() = default;
  explicit ComponentUpdates(std::span<const ComponentData> records);

  std::size_t Count() const { return changes_.size(); }
  const std::vector<ComponentChange>& SortedValues() const { return changes_; }
  const ComponentChange* Find(std::uint32_t componentType) const;
  void Reserve(std::size_t capacity) { changes_.reserve(capacity); }

  /// Adds a change or merges it into the one of the same type.
  void Update(const ComponentChange& change);
  /// Takes out the fields that the given record carries; a change that has none left goes.
  void ClearMask(const IQuellinComponentData& data);
  void Remove(std::uint32_t componentType);
  void Reset() { changes_.clear(); }

  bool ContainsOrderedComponent() const;
  bool ContainsWorldPositionComponent() const;
  std::string ToString() const;

 private:
  std::vector<ComponentChange> changes_;
};

/// The texts of records, or "None".
std::string ToString(std::span<const ComponentData> records);

}  // namespace quellin
