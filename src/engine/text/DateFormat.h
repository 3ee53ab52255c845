#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/text/Culture.h"
#include "engine/text/DateTime.h"

// Dates as texts. A pattern is made of
//   yyyy yy                year            HH H         hour, 0 to 23
//   MMMM MMM MM M          month           hh h tt      hour, 1 to 12, AM or PM
//   dddd ddd               day of week     mm m  ss s   minute, second
//   dd d                   day of month    fff          so many places of the second
//   K                      zone: Z, +02:00, or nothing where it is unknown
// Anything else stands for itself, letters only within '...' or behind a backslash.

namespace engine {

/// Throws std::invalid_argument for a letter that means nothing.
std::string FormatDate(const DateTime& date, std::string_view pattern,
                       const Culture& culture = Culture::Invariant());

/// Reads a text that has exactly this form. Its kind is unknown, unless it names a zone: then it is
/// turned into local time.
std::optional<DateTime> ParseDate(std::string_view text, std::string_view pattern,
                                  const Culture& culture = Culture::Invariant());

/// The general form: a short date and a long time. ParseAnyDate reads it back to the second.
std::string ToText(const DateTime& date, const Culture& culture = Culture::Current());

/// Reads whatever can be taken for a date, among it ISO 8601 and what the culture writes.
std::optional<DateTime> ParseAnyDate(std::string_view text,
                                     const Culture& culture = Culture::Current());

/// "2026-01-02T03:04:05.0000000Z": reads back to the same value, kind included.
std::string ToRoundTripText(const DateTime& date);
std::optional<DateTime> ParseRoundTrip(std::string_view text);

}  // namespace engine
