#pragma once
#include "booking/BookingRecords.h"
#include "session/BalanceResponse.h"
#include "session/BaseZevApiRequest.h"

// What the booking screen reads while it is open. A space's scene can't reach these.

namespace zevrin::booking {

template <class Response>
class BookingRead : public session::BaseZevApiBearerGetRequest<Response> {
 public:
  std::string path;

 protected:
  std::string CreateUrl() override { return session::ApiUrl(path); }
};

using BalanceRead = BookingRead<session::BalanceResponse>;
using PricesRead = BookingRead<DataRooms>;
using HoursRead = BookingRead<CalendarResponse>;

/// Asks once more. Each answer comes to the screen's method. A failure is told, and it asks until
/// there is an answer or the screen is closed.
template <class Response, class Screen>
void Read(engine::Ref<BookingRead<Response>>& read, Screen& screen,
          void (Screen::*take)(const Response&), const std::string& path) {
  if (!read) {
    read = &screen.Owner().template Add<BookingRead<Response>>();
    read->isCanBeReplacedByNew = true;
    read->onSuccess.Add(&screen, take);
  }
  read->path = path;
  read->Send();
}

}  // namespace zevrin::booking
