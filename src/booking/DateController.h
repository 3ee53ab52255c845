#pragma once
#include "engine/scene/Types.h"
#include "engine/text/DateTime.h"

namespace zevrin::booking {

/// The day that a row of the booking screen stands for, in the user's time.
class DateController : public engine::Component {
 public:
  int Day = 0;
  int Month = 0;
  int Year = 0;

  void SetDate(const engine::DateTime& date) {
    const auto parts = date.Split();
    Day = parts.day;
    Month = parts.month;
    Year = parts.year;
  }
  engine::DateTime Date() const {
    return engine::DateTime({Year, Month, Day}, engine::DateKind::Local);
  }
};
BOOST_DESCRIBE_STRUCT(DateController, (), (Day, Month, Year))

}  // namespace zevrin::booking
