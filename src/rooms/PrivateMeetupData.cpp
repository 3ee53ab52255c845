#include "rooms/PrivateMeetupData.h"

#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "ui/AppUIHelper.h"
#include "ui/Extensions.h"

namespace zevrin::rooms {

using engine::DateKind, engine::DateTime;

PrivateMeetupData PrivateMeetupData::Make(const std::string& sceneName, const std::string& roomId,
                                          const DateTime& startDate, const DateTime& endDate) {
  return {sceneName.empty() ? "" : ui::FirstCharToUpper(sceneName), roomId, startDate, endDate};
}

DateTime PrivateMeetupData::CurrentTime() {
  return DateTime(engine::Clock::Utc());
}

DateTime AsUtc(const DateTime& date) {
  return date.Kind() == DateKind::Local ? date.ToUtc() : date.As(DateKind::Utc);
}

std::string LocalDateText(const DateTime& utc) {
  if (utc == DateTime()) return "";
  using ui::AppUIHelper;
  return engine::FormatDate(utc.As(DateKind::Utc).ToLocal(), AppUIHelper::DateFormat,
                            engine::Culture::Of(AppUIHelper::GetLocaleByEnum()));
}

}  // namespace zevrin::rooms
