/*
 * Keeps the number of the current choice and the offered children in step with the map's view. The
 * number is derived from the view itself, so a view that was set elsewhere is recognised too.
 */
#include "map/PlotChoices.h"

#include <algorithm>

#include "map/DistrictBehaviour.h"
#include "map/ZevMapManager.h"

namespace zevrin::map {

void PlotChoices::WhenStarted() {
  ZevMapManager::onFiltersChangedEvent.Add(this, &PlotChoices::Refresh);
  if (auto* map = ZevMapManager::instance()) map->OnPlotsKnown.Add(this, &PlotChoices::Offer);
  // The view may have been set before this object listened.
  Refresh();
}

void PlotChoices::Choose(int number) {
  ZevMapManager::SetView(choices.at(static_cast<std::size_t>(number)));
}

int PlotChoices::Chosen() const {
  // Only the PlotView part is compared, not the legend; the first of equal choices wins.
  const auto found = std::ranges::find(choices, ZevMapManager::View());
  return found == choices.end() ? -1 : static_cast<int>(found - choices.begin());
}

void PlotChoices::Refresh() {
  const int number = Chosen();
  chosen->Set(number);
  // Without a match the number is -1 and the legend stays as it was.
  if (number >= 0) OnLegend.Raise(choices[static_cast<std::size_t>(number)].legend);
}

/// An empty island would tell nobody why it is empty. While no plots are known, nothing changes.
void PlotChoices::Offer() {
  const auto& districts = ZevMapManager::instance()->districts();
  const auto isAnySeen = [&](const PlotView& view) {
    return std::ranges::any_of(
        districts, [&](const auto& district) { return district && district->IsAnySeen(view); });
  };
  std::vector<bool> isOffered;
  for (const PlotChoice& choice : choices) isOffered.push_back(isAnySeen(choice));
  if (std::ranges::none_of(isOffered, std::identity())) return;
  // Keeps the fallback below on offer. With no choices at all, the check above has already
  // returned.
  isOffered[0] = true;
  for (std::size_t i = 0; i < choices.size(); ++i) {
    GetTransform().Children().at(i)->Owner().SetActive(isOffered[i]);
  }
  if (const int number = Chosen(); number >= 0 && !isOffered[static_cast<std::size_t>(number)]) {
    Choose(0);
  }
}

}  // namespace zevrin::map
