#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/math/Vector.h"
#include "map/Parcel.h"

// What goes between the map and the page that it is embedded in.

namespace zevrin::map {

void TellHost(const std::string& event, const std::string& detail = "");
void TellHost(const std::string& event, const Parcel& parcel);

/// Reads "15,-5". None for anything else, with a warning that begins with `subject`.
std::optional<engine::Vector2Int> ParsePlace(std::string_view text,
                                             const std::string& subject = "Coords");

struct TimedPlace {
  engine::Vector2Int place;
  float seconds;
};
/// Reads "15,-5,2.5" or "15,-5". None for anything else.
std::optional<TimedPlace> ParseTimedPlace(std::string_view text, float usualSeconds);

}  // namespace zevrin::map
