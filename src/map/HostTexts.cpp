/*
 * Sends events to the host page, with a plot written as JSON where one is given, and reads places
 * from comma-separated text. Both parsers answer with nothing when a number cannot be read.
 */
#include "map/HostTexts.h"

#include "engine/json/JsonForm.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::map {

using engine::ParseNumber;

void TellHost(const std::string& event, const std::string& detail) {
  session::ZevWebGLBrige::DispatchEngineCustomEvent(event, detail);
}

void TellHost(const std::string& event, const Parcel& parcel) {
  TellHost(event, WriteJson(engine::ToJson(parcel)));
}

std::optional<engine::Vector2Int> ParsePlace(std::string_view text, const std::string& subject) {
  const auto parsed = ParseTimedPlace(text, 0);
  // ParseTimedPlace also takes longer texts, so the single comma is what refuses "15,-5,2".
  if (parsed && std::ranges::count(text, ',') == 1) return parsed->place;
  engine::LogWarning(subject + " must be formatted 'x,y' ");
  return {};
}

std::optional<TimedPlace> ParseTimedPlace(std::string_view text, float usualSeconds) {
  const auto parts = engine::Split(text, ",");
  if (parts.size() < 2) return {};
  const auto x = ParseNumber<int>(parts[0]), y = ParseNumber<int>(parts[1]);
  // With usualSeconds 3, "15,-5" gives 3 seconds, while an unreadable third part refuses the whole
  // text.
  const auto seconds = parts.size() > 2 ? ParseNumber<float>(parts[2]) : usualSeconds;
  if (!x || !y || !seconds) return {};
  return TimedPlace{{*x, *y}, *seconds};
}

}  // namespace zevrin::map
