/*
 * Rents out the spaces of the world by the hour, paid from the balance. A booking is stored as a
 * meetup whose name begins with the space's engine_name, and by that the calendar and new bookings
 * find out what is taken. Book works on a copy of the meetups: Reserve checks and names an hour,
 * Add joins it to its neighbours or appends it, and when all hours have passed, the copy replaces
 * the list and the price is taken off. The list of spaces is asked for anew with each request.
 */
#include <algorithm>
#include <chrono>

#include "engine/text/DateFormat.h"
#include "local/backend/Meetups.h"
#include "local/backend/Paths.h"

namespace zevrin::local {

using engine::DateTime;
using engine::HttpRequest;
using engine::Json;
using std::chrono::hours, std::chrono::minutes;

namespace {

/// Where people can have an event of their own.
struct EventSpace {
  int id = 0;
  std::string engine_name;
  std::string frontend_name;
  int room_rental_price = 0;  // ZVN an hour
};
BOOST_DESCRIBE_STRUCT(EventSpace, (), (id, engine_name, frontend_name, room_rental_price))

std::vector<EventSpace> Rentable(const Json& all) {
  auto spaces = engine::FromJson<std::vector<EventSpace>>(all);
  std::erase_if(spaces, [](const EventSpace& space) { return space.room_rental_price <= 0; });
  return spaces;
}

EventSpace FindSpace(const Json& all, const std::string& name) {
  const auto spaces = Rentable(all);
  const auto found = std::ranges::find(spaces, name, &EventSpace::engine_name);
  if (found == spaces.end()) throw Refusal(404, "There is no such event space");
  return *found;
}

bool IsIn(const Meetup& meetup, const EventSpace& space) {
  // Cuts at the last underscore, so that a space may have underscores in its own name:
  // "Roof_top_ab12" is in "Roof_top". Timed meetups count as being in no space and so block
  // nothing.
  return !meetup.is_timed && meetup.name.substr(0, meetup.name.rfind('_')) == space.engine_name;
}

bool Overlap(const Meetup& a, const Meetup& b) {
  // Compares text, which works because the form runs from year to second with fixed widths. The
  // end doesn't belong to the event: 09:00 to 10:00 and 10:00 to 11:00 don't overlap, since
  // "10:00" is not less than "10:00".
  return a.event_start < b.event_end && b.event_start < a.event_end;
}

Json GetSpaces(const Json& all) {
  Json spaces = Json::List();
  // Binds by position, not by name: the answer's name is engine_name and its slug is
  // frontend_name. Whoever reorders the fields of EventSpace must reorder these too.
  for (const auto& [id, name, slug, price] : Rentable(all)) {
    Json entry;
    entry.Set("id", id);
    entry.Set("name", name);
    entry.Set("slug", slug);
    entry.Set("room_rental_price", price);
    entry.Set("zevrin_commission", 0);
    spaces.Add(entry);
  }
  return spaces;
}

struct CalendarEntry {
  std::string time;
  bool is_free = false;
  bool is_mine = false;
};
BOOST_DESCRIBE_STRUCT(CalendarEntry, (), (time, is_free, is_mine))

/// The hours of a week that are free, and when the space is taken: from hour to hour of each event,
/// and in its last minute. Where clocks are half an hour ahead, events begin between two full
/// hours.
Json GetCalendar(const BackendData& data, const Person& self, const EventSpace& space) {
  const DateTime now(std::chrono::system_clock::now());
  std::vector<CalendarEntry> calendar;
  std::vector<Meetup> events;
  for (const Meetup& event : data.meetups) {
    const auto start = engine::ParseDate(event.event_start, kTimeForm);
    const auto end = engine::ParseDate(event.event_end, kTimeForm);
    // An event that is still running stays in, with the hours of it that have passed.
    if (!start || !end || *end <= now || !IsIn(event, space)) continue;
    const bool isMine =
        std::ranges::count(event.participants, self.profile.user_id, &Participant::user_id) > 0;
    const auto take = [&](const DateTime& time) {
      calendar.push_back({FormatDate(time, kTimeForm), false, isMine});
    };
    // An event from 09:30 to 11:30 gives 09:30, 10:30 and, from the line below, 11:29. Without
    // that last one nothing would show that the hour from 11:00 is partly taken.
    for (DateTime time = *start; time < *end; time = time + hours(1)) take(time);
    take(*end - minutes(1));
    events.push_back(event);
  }
  // The next full hour: at 14:20 it is 15:00. At 23:20 the sum is 24 hours, which is midnight of
  // the next day.
  const DateTime next = now.Date() + hours(now.Split().hour + 1);
  for (int i = 0; i < 7 * 24; ++i) {
    // Serves as a probe for Overlap and is not stored. An event from 09:30 to 11:30 removes the
    // free hours of 9, 10 and 11.
    const Meetup hour = HourFrom(next + hours(i));
    const auto isThen = [&](const Meetup& event) { return Overlap(event, hour); };
    if (std::ranges::none_of(events, isThen)) calendar.push_back({hour.event_start, true, false});
  }
  std::ranges::sort(calendar, {}, &CalendarEntry::time);
  return engine::ToJson(calendar);
}

struct Booking {
  std::vector<std::string> dates;
  std::string prefix;
  std::string payment_method;
  std::string is_public;
};
BOOST_DESCRIBE_STRUCT(Booking, (), (dates, prefix, payment_method, is_public))

Booking ReadBooking(const HttpRequest& request) {
  try {
    return engine::FromJson<Booking>(engine::ParseJson(request.body));
  } catch (const engine::JsonError&) {
    throw Refusal(422, "That is no booking");
  }
}

/// An hour of a space, if it can still be had.
Meetup Reserve(const std::vector<Meetup>& others, const EventSpace& space,
               const std::string& date) {
  const auto start = engine::ParseDate(date, "yyyy-MM-dd HH:mm");
  // The hour that is running can still be had: at 14:20 one may book 14:00, which ends at 15:00,
  // but not 13:00.
  if (!start || *start + hours(1) <= DateTime(std::chrono::system_clock::now())) {
    throw Refusal(422, "That hour can't be booked");
  }
  Meetup event = HourFrom(*start);
  // The others include the hours that the same booking has already got, so a date that is listed
  // twice is refused as taken.
  const bool isTaken = std::ranges::any_of(
      others, [&](const Meetup& other) { return IsIn(other, space) && Overlap(other, event); });
  if (isTaken) throw Refusal(409, "That hour is taken");
  Name(event, space.engine_name, others);
  return event;
}

/// One's hours in a row are one meetup: nobody has to leave in between, and each link that was sent
/// leads to all of them. It goes by the name of the first that was there already, since people may
/// be in its room.
void Add(std::vector<Meetup>& meetups, const Meetup& hour, const EventSpace& space) {
  // Looks for a neighbour through either of its borders. It must also agree in openness, password
  // and participants, so a meetup that has gained a guest is not extended.
  const auto find = [&](const std::string Meetup::*border, const std::string& time) {
    return std::ranges::find_if(meetups, [&](const Meetup& other) {
      return IsIn(other, space) && other.*border == time && other.is_public == hour.is_public &&
             other.password == hour.password && other.participants == hour.participants;
    });
  };
  const auto before = find(&Meetup::event_end, hour.event_start);
  const auto after = find(&Meetup::event_start, hour.event_end);
  if (before == meetups.end() && after == meetups.end()) return meetups.push_back(hour);
  if (before == meetups.end()) {
    after->event_start = hour.event_start;
    return;
  }
  // With 09:00 to 10:00 and 11:00 to 12:00 there, booking 10:00 to 11:00 closes the gap: the
  // earlier one first ends at 11:00, then at 12:00, and takes over the later one's names. The name
  // that Reserve gave the new hour is dropped.
  before->event_end = hour.event_end;
  if (after == meetups.end()) return;
  before->event_end = after->event_end;
  before->other_names.push_back(after->name);
  std::ranges::copy(after->other_names, std::back_inserter(before->other_names));
  // Has to come last, as the lines above still read from the meetup that goes.
  meetups.erase(after);
}

/// Whoever books an hour gets a meetup there.
Json Book(BackendData& data, Person& self, const Booking& booking, const EventSpace& space) {
  if (booking.dates.empty()) throw Refusal(422, "No hour was chosen");
  if (booking.payment_method != "balance") throw Refusal(422, "Only the balance can pay for that");
  const double price = space.room_rental_price * static_cast<double>(booking.dates.size());
  if (self.balance < price) {
    throw Refusal(400, "You have insufficient balance to perform this operation.");
  }
  auto meetups = data.meetups;  // all of the hours or none
  for (const std::string& date : booking.dates) {
    Meetup event = Reserve(meetups, space, date);
    event.is_public = booking.is_public == "1";
    event.participants = {{self.profile.user_id, "event administrator", "streaming allowed"}};
    Add(meetups, event, space);
  }
  // All refusals of this function lie before this line. That matters because the backend saves the
  // data even when a path refuses.
  data.meetups = std::move(meetups);
  AddToBalance(self, -price, "Event space");
  return "booked";
}

}  // namespace

void AddBookingPaths(Backend& backend, const Backend::Spaces& spaces) {
  // The handlers outlive this call, so they copy the function instead of referring to the
  // parameter.
  backend.AnswerMembers("GET /api/v1/spaces",
                        [spaces](auto&, auto&, auto&) { return GetSpaces(spaces()); });
  backend.AnswerMembers(
      "GET /api/v1/events/calendar", [spaces](auto& data, auto& self, auto& request) {
        return GetCalendar(data, self, FindSpace(spaces(), request.Query().Get("prefix")));
      });
  backend.AnswerMembers("POST /api/v1/events/book",
                        [spaces](auto& data, auto& self, auto& request) {
                          const Booking booking = ReadBooking(request);
                          return Book(data, self, booking, FindSpace(spaces(), booking.prefix));
                        });
}

}  // namespace zevrin::local
