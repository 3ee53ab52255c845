/*
 * Keeps the chosen index within the number of variants and hands it to ApplyVariant(), which
 * derived selectors override.
 */
#include "avatar/VariantSelector.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

int VariantSelector::VariantsCount() const {
  return static_cast<int>(GetTransform().Children().size());
}

bool VariantSelector::HasVariants() const {
  if (VariantsCount() >= 1) return true;
  engine::LogWarning("No variants to select", this);
  return false;
}

void VariantSelector::SelectVariant(int n) {
  // Also keeps the remainder below from dividing by zero.
  if (!HasVariants()) return;
  const int count = VariantsCount();
  if (n < 0) n += count;
  // Of 4 variants, 4 gives 0 and -1 gives 3; -6 becomes -2, whose remainder stays negative, so it
  // ends at 0.
  selectedVariant_ = std::max(0, n % count);
  ApplyVariant(selectedVariant_);
}

void VariantSelector::ApplySelectedVariant() {
  if (HasVariants()) ApplyVariant(selectedVariant_);
}

void VariantSelector::ApplyVariant(int n) {
  const std::vector children = GetTransform().Children();
  const std::size_t shown = static_cast<std::size_t>(n) % children.size();
  for (std::size_t i = 0; i < children.size(); ++i) children[i]->Owner().SetActive(i == shown);
}

}  // namespace zevrin::avatar
