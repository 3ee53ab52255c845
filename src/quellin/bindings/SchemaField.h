#pragma once
#include <cstdint>
#include <span>

#include "quellin/foundation/IQuellinComponentData.h"
#include "quellin/interpolation/ValueKinds.h"

namespace quellin::bindings {

/// A value in a component record, and the frame that it is of.
struct ComponentField {
  interpolation::UntypedValue value;
  AbsoluteSimulationFrame frame;
};

/// A component record whose fields bindings can reach, in the schema's order.
class IComponentFields : public IQuellinComponentData {
 public:
  virtual std::span<ComponentField> Fields() = 0;
};

/// Where a value stands in the schema.
struct SchemaField {
  std::uint32_t component = 0;
  int position = 0;  // among the component's fields

  std::uint32_t Mask() const { return 1u << position; }

  /// The field in a record. Throws std::invalid_argument for a record of another component.
  ComponentField& In(IQuellinComponentData& record) const;
  const ComponentField& In(const IQuellinComponentData& record) const;
};

}  // namespace quellin::bindings
