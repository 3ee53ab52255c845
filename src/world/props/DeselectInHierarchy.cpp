/*
 * Switches the direct children of its object by position: of five, DeselectItems hides the 1st,
 * 3rd and 5th and leaves the others as they are.
 */
#include "world/props/DeselectInHierarchy.h"

namespace zevrin::world::props {

using namespace engine;

void DeselectInHierarchy::DeselectItems() {
  const auto children = GetTransform().Children();
  for (std::size_t i = 0; i < children.size(); i += 2) children[i]->Owner().SetActive(false);
}

void DeselectInHierarchy::SetActiveAllItems() {
  const auto children = GetTransform().Children();
  for (const Transform* child : children) child->Owner().SetActive(true);
}

}  // namespace zevrin::world::props
