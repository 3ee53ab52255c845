/*
 * Reaches a binding's field in a component record by its position, after checking that the record
 * is of the right component.
 */
#include "quellin/bindings/SchemaField.h"

#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin::bindings {

ComponentField& SchemaField::In(IQuellinComponentData& record) const {
  if (record.GetComponentType() != component) {
    throw std::invalid_argument(
        TextOf("Expected a record of component ", component, ", not ", record.ToString()));
  }
  // All that an ISchema makes are such.
  return static_cast<IComponentFields&>(record).Fields()[position];
}

const ComponentField& SchemaField::In(const IQuellinComponentData& record) const {
  // The cast lets both overloads share one check; the result is const again.
  return In(const_cast<IQuellinComponentData&>(record));
}

}  // namespace quellin::bindings
