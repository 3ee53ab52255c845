#include "engine/view/Renderer.h"

#include <algorithm>

namespace engine {
namespace {

/// Those of templates and inactive objects as well.
std::vector<const Renderer*>& Existing() {
  static auto* renderers = new std::vector<const Renderer*>;
  return *renderers;
}

}  // namespace

Renderer::Renderer() {
  Existing().push_back(this);
}

Renderer::~Renderer() {
  std::erase(Existing(), this);
  // Copies of this renderer and others may have taken over its materials.
  for (const Ref<Material>& own : own_) {
    const bool isInUse = std::ranges::any_of(Existing(), [&](const Renderer* other) {
      return std::ranges::count(other->sharedMaterials, own) > 0;
    });
    if (own && !isInUse) Assets::Release(own.Get());
  }
}

void Renderer::WhenDisabled() {
  Listed::WhenDisabled();
  SetVisible(false);
}

const Material* Renderer::MaterialOf(std::size_t part) const {
  return part < sharedMaterials.size() ? sharedMaterials[part].Get() : nullptr;
}

Material& Renderer::OwnMaterial(std::size_t part) {
  if (sharedMaterials.size() <= part) sharedMaterials.resize(part + 1);
  Ref<Material>& present = sharedMaterials[part];
  if (present && std::ranges::count(own_, present) > 0) return *present;
  Material& copy = Assets::Make<Material>(present ? present->name : "");
  if (present) copy = *present;
  own_.push_back(&copy);
  present = &copy;
  return copy;
}

void Renderer::SetVisible(bool visible) {
  if (std::exchange(isVisible_, visible) != visible) OnVisibilityChanged.Raise(visible);
}

}  // namespace engine
