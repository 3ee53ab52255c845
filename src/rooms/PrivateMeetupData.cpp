/*
 * Splits and builds the names of meetups and their rooms, and brings their dates to UTC or into
 * the text that people read.
 */
#include "rooms/PrivateMeetupData.h"

#include "content/LoadAllCatalogs.h"
#include "engine/text/DateFormat.h"
#include "session/CommonClock.h"
#include "ui/AppUIHelper.h"
#include "ui/Extensions.h"

namespace zevrin::rooms {

using engine::DateKind, engine::DateTime;

namespace {

std::string WithCapital(const std::string& scene) {
  return scene.empty() ? "" : ui::FirstCharToUpper(scene);
}

}  // namespace

PrivateMeetupData PrivateMeetupData::Named(const std::string& name, const DateTime& startDate,
                                           const DateTime& endDate) {
  // The last "_" counts: "Great_Hall_ab12" gives "Great_Hall" and "ab12". Without one, npos makes
  // the whole name the scene and the id stays empty.
  const auto cut = name.rfind('_');
  const std::string id = cut == name.npos ? "" : name.substr(cut + 1);
  return Make(name.substr(0, cut), id, startDate, endDate);
}

PrivateMeetupData PrivateMeetupData::Make(const std::string& sceneName, const std::string& roomId,
                                          const DateTime& startDate, const DateTime& endDate) {
  const bool isListed = content::LoadAllCatalogs::sceneCatalogs.contains(sceneName);
  return {isListed ? sceneName : WithCapital(sceneName), roomId, startDate, endDate};
}

DateTime PrivateMeetupData::CurrentTime() {
  return session::CommonClock::Now();
}

std::string PrivateMeetupData::RoomName() const {
  return WithCapital(SceneName) + "_meetup_" + RoomId;
}

DateTime AsUtc(const DateTime& date) {
  // Only a local date is shifted; any other keeps its hour and is just marked as UTC.
  return date.Kind() == DateKind::Local ? date.ToUtc() : date.As(DateKind::Utc);
}

std::string LocalDateText(const DateTime& utc) {
  if (utc == DateTime()) return "";
  using ui::AppUIHelper;
  // Marked as UTC first, so that ToLocal shifts it whatever kind it came with.
  return engine::FormatDate(utc.As(DateKind::Utc).ToLocal(), AppUIHelper::DateFormat,
                            engine::Culture::Of(AppUIHelper::GetLocaleByEnum()));
}

}  // namespace zevrin::rooms
