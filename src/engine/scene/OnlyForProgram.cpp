#include "engine/scene/OnlyForProgram.h"

#include <unordered_set>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

std::unordered_set<const Type*>& TypesOfProgram() {
  static auto* types = new std::unordered_set<const Type*>;
  return *types;
}

}  // namespace

OnlyForProgram::OnlyForProgram() : first_(Types::All().size()) {}

OnlyForProgram::~OnlyForProgram() {
  const auto& all = Types::All();
  TypesOfProgram().insert(all.begin() + static_cast<std::ptrdiff_t>(first_), all.end());
}

bool OnlyForProgram::Is(const Type& type) {
  return TypesOfProgram().contains(&type);
}

void OnlyForProgram::TakeOut(SceneObject& copy) {
  const auto components = copy.Components();
  for (Component* each : std::vector<Component*>(components.begin(), components.end())) {
    const Type* type = Types::Of(*each);
    if (type && Is(*type)) DestroyNow(each);
  }
  for (Transform* child : copy.GetTransform().Children()) TakeOut(child->Owner());
}

}  // namespace engine
