/*
 * Works out a plot's colour for a view, with alpha zero for a plot that stays hidden. Generators
 * go before price and price before status; the free-only filter comes last and applies to all
 * three.
 */
#include "map/ParcelColor.h"

#include <algorithm>

#include "engine/core/Console.h"

namespace zevrin::map {

using engine::Color;

namespace {

// The first entry of that name wins, and a name that the table lacks gives a clear colour.
Color ColorNamed(const std::optional<std::string>& name, const ZevMapManager& map) {
  for (const auto& entry : map.parcelsColors) {
    if (entry.name == name) return entry.color;
  }
  return Color::clear;
}

Color GeneratorColorOf(const Parcel& parcel, ZevMapManager& map) {
  // The steps below go up to index 4, so the table needs five entries.
  if (map.parcelGeneratorsColors.size() < 5) {
    engine::LogWarning("parcelGeneratorsColors was not set properly! Setting default colors", &map);
    map.ResetGeneratorsColors();
  }
  if (parcel.generators_fullness < 0) return {1, 1, 1, 0};
  const float free = 100 - parcel.generators_fullness;
  // The bounds are strict: a fullness of 30 leaves 70 and gives step 1, 25 leaves 75 and also
  // gives 1, and 99 leaves 1 and gives 4.
  const std::size_t step = free > 75 ? 0 : free > 50 ? 1 : free > 25 ? 2 : free > 1 ? 3 : 4;
  return map.parcelGeneratorsColors[step];
}

bool PassesFilters(const Parcel& parcel, const PlotView& view) {
  const auto isThere = [&parcel](const std::string& tag) {
    const auto known = ZevMapManager::tagsID.find(tag);
    // A tag without a known number counts as missing.
    return known != ZevMapManager::tagsID.end() &&
           std::ranges::count(parcel.tags_id, known->second) > 0;
  };
  return std::ranges::all_of(view.tags, isThere) &&
         (view.priceZone.empty() || view.priceZone == parcel.price_zone);
}

}  // namespace

Color StatusColorOf(const Parcel& parcel, const ZevMapManager& map) {
  return ColorNamed(ZevMapManager::GetStatusNameByID(parcel.status_id), map);
}

Color ColorOf(const Parcel& parcel, const PlotView& view, ZevMapManager& map) {
  Color color;
  if (view.isByGenerators) {
    color = GeneratorColorOf(parcel, map);
  } else if (view.isByPrice) {
    color = ColorNamed(parcel.price_zone, map);
  } else {
    color = StatusColorOf(parcel, map);
    if (!PassesFilters(parcel, view)) color.a = 0;
  }
  if (view.isOnlyFree && !ZevMapManager::IsFree(parcel.status_id)) color.a = 0;
  return color;
}

}  // namespace zevrin::map
