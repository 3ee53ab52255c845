/*
 * Keeps the distances of the levels of detail and tells listeners when the observed level changes.
 */
#include "quellin/bindings/ToolkitArchetype.h"

#include <algorithm>
#include <cmath>

namespace quellin::bindings {

void ToolkitArchetype::SetObservedLodLevel(int level) {
  if (level != lastObservedLodLevel_) OnLODChanged.Raise(level);
  lastObservedLodLevel_ = level;
}

void ToolkitArchetype::AddLODLevel() {
  constexpr float kFirstDistance = 10;
  if (lodLevels.empty()) return lodLevels.push_back(0);
  const float distance = 2 * lodLevels.back();
  // Twice 0 is 0 and twice a huge float is infinity, so both fall back to 10: the levels run 0,
  // 10, 20, 40.
  const bool isUsable = distance != 0 && std::isfinite(distance);
  lodLevels.push_back(isUsable ? std::max(distance, 0.f) : kFirstDistance);
}

void ToolkitArchetype::UpdateBoundVariables(const std::vector<std::unique_ptr<Binding>>& bindings) {
  if (lodLevels.empty()) AddLODLevel();
  lodLevels.front() = 0;
  // A lone first level needs no archetype unless a binding overrides its data.
  generatesArchetypeDefinition =
      lodLevels.size() > 1 || std::ranges::any_of(bindings, [](const auto& binding) {
        return binding->settings.archetypeData.IsOverriding();
      });
}

}  // namespace quellin::bindings
