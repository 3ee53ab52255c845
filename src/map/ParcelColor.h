#pragma once
#include "map/Parcel.h"
#include "map/ZevMapManager.h"

namespace zevrin::map {

/// What a plot looks like on the map now: by its status, price zone or generators, whatever people
/// want to see; clear when a filter hides it.
engine::Color ColorOf(const Parcel& parcel, ZevMapManager& map);

/// What the map's table says for its status alone.
engine::Color StatusColorOf(const Parcel& parcel, const ZevMapManager& map);

}  // namespace zevrin::map
