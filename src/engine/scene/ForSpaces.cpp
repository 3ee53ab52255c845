/*
 * Strips a copied tree, from its top object down, of components whose registered type isn't marked
 * for spaces; those without a registered type stay.
 */
#include "engine/scene/ForSpaces.h"

#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {

void ForSpaces::TakeOutOthers(SceneObject& copy) {
  const auto components = copy.Components();
  // Walks its own list, which destroying can't upset.
  for (Component* each : std::vector<Component*>(components.begin(), components.end())) {
    const Type* type = Types::Of(*each);
    if (type && !type->isForSpaces) DestroyNow(each);
  }
  for (const Transform* child : copy.GetTransform().Children()) TakeOutOthers(child->Owner());
}

}  // namespace engine
