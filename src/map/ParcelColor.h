#pragma once
#include "map/Parcel.h"
#include "map/ZevMapManager.h"

namespace zevrin::map {

/// What a plot looks like on the map: by its status, price zone or generators, whatever people want
/// to see; clear when they don't want to see it.
engine::Color ColorOf(const Parcel& parcel, const PlotView& view, ZevMapManager& map);

/// What the map's table says for its status alone.
engine::Color StatusColorOf(const Parcel& parcel, const ZevMapManager& map);

}  // namespace zevrin::map
