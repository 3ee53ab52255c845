/*
 * Puts the chosen material into one slot of the renderer's shared materials, both on enabling and
 * whenever the base class selects a variant.
 */
#include "avatar/MaterialVariantSelector.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::avatar {

void MaterialVariantSelector::WhenEnabled() {
  // Has to come first, since ApplyVariant() dereferences the renderer.
  if (!renderer) renderer = Owner().Get<engine::Renderer>();
  ApplySelectedVariant();
}

void MaterialVariantSelector::ApplyVariant(int n) {
  if (n >= VariantsCount()) {
    constexpr char kText[] = "{0} is greater than count of variants for {1}: ({2}) ";
    return engine::LogWarning(engine::Format(kText, n, Owner().name, VariantsCount()), this);
  }
  auto& materials = renderer->sharedMaterials;
  // A negative materialIndex turns into a huge number here, so the one check below rejects it too.
  const auto index = static_cast<std::size_t>(materialIndex);
  if (index < materials.size()) {
    materials[index] = interchangeableMaterials[static_cast<std::size_t>(n)];
  }
}

}  // namespace zevrin::avatar
