/*
 * Marks a filling only for a component that hasn't begun, keeping the earlier mark for nested
 * ones.
 */
#include "engine/scene/Filling.h"

#include "engine/scene/Component.h"

namespace engine {

Filling::Filling(const Object& object) : before_(isUnderWay_) {
  const auto* component = dynamic_cast<const Component*>(&object);
  isUnderWay_ = component && !component->HasBegun();
}

}  // namespace engine
