/*
 * Rids a copied tree, object by object, of components whose registered type is marked as only for
 * the program; unregistered types stay.
 */
#include "engine/scene/OnlyForProgram.h"

#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {

void OnlyForProgram::TakeOut(SceneObject& copy) {
  const auto components = copy.Components();
  // A separate list, so destroying doesn't disturb the loop.
  for (Component* each : std::vector<Component*>(components.begin(), components.end())) {
    const Type* type = Types::Of(*each);
    if (type && type->isOnlyForProgram) DestroyNow(each);
  }
  for (const Transform* child : copy.GetTransform().Children()) TakeOut(child->Owner());
}

}  // namespace engine
