#pragma once
#include <string>
#include <vector>

#include "session/BaseZevResponse.h"

// What the booking screen and the backend tell each other. The names are the backend's; all times
// are UTC.

namespace zevrin::booking {

struct DataRoomsItem {
  int id = 0;
  std::string name;
  std::string slug;
  int room_rental_price = 0;  // for an hour
  float zevrin_commission = 0;
};
BOOST_DESCRIBE_STRUCT(DataRoomsItem, (), (id, name, slug, room_rental_price, zevrin_commission))
using DataRooms = session::ZevResponse<std::vector<DataRoomsItem>>;

struct CalendarResponseItem {
  std::string time;  // 2026-12-18 10:00:00
  bool is_free = false;
  bool is_mine = false;
};
BOOST_DESCRIBE_STRUCT(CalendarResponseItem, (), (time, is_free, is_mine))
using CalendarResponse = session::ZevResponse<std::vector<CalendarResponseItem>>;

struct BookPostRequestData {
  std::vector<std::string> dates;  // 2026-12-18 10:00
  std::string prefix;              // the space
  std::string payment_method = "balance";
  std::string is_public = "0";
};
BOOST_DESCRIBE_STRUCT(BookPostRequestData, (), (dates, prefix, payment_method, is_public))

}  // namespace zevrin::booking
