#pragma once
#include <chrono>
#include <string>
#include <vector>

#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "local/backend/BackendData.h"

// How meetups come to be, whether they are rented or made on the spot.

namespace zevrin::local {

/// Texts in this form stand in the order of time.
constexpr char kTimeForm[] = "yyyy-MM-dd HH:mm:ss";

inline Meetup HourFrom(const engine::DateTime& start) {
  return {.event_start = FormatDate(start, kTimeForm),
          .event_end = FormatDate(start + std::chrono::hours(1), kTimeForm)};
}

/// Gives a new one its id, and a name that nobody can guess.
inline void Name(Meetup& meetup, const std::string& space, const std::vector<Meetup>& others) {
  meetup.id = others.empty() ? 1 : others.back().id + 1;
  meetup.name = space + "_" + engine::ToHex(engine::RandomOctets(8));
}

}  // namespace zevrin::local
