#pragma once
#include <string>

#include "engine/json/TextForms.h"

namespace zevrin::rooms {

/// A meetup with a room of its own, for some time. Its dates are UTC, whatever they say.
struct PrivateMeetupData {
  std::string SceneName;
  std::string RoomId;
  engine::DateTime StartDate;
  engine::DateTime EndDate;

  /// Of a meetup's whole name, "Hall_ab12". Its own part has no "_", the scene's may have some.
  static PrivateMeetupData Named(const std::string& name, const engine::DateTime& startDate = {},
                                 const engine::DateTime& endDate = {});
  /// For a name as people write it: scenes begin with a capital, but for those that are listed
  /// without.
  static PrivateMeetupData Make(const std::string& sceneName, const std::string& roomId,
                                const engine::DateTime& startDate, const engine::DateTime& endDate);

  /// For all who come.
  static engine::DateTime CurrentTime();
  bool IsAvailableByDate() const { return !IsStartSoon() && !IsEnded(); }
  bool IsStartSoon() const { return CurrentTime() < StartDate; }
  bool IsEnded() const { return CurrentTime() >= EndDate; }
  engine::TimeSpan GetLeftTimeSpan() const { return EndDate - CurrentTime(); }

  std::string FullName() const { return SceneName + "_" + RoomId; }
  std::string RoomName() const;  // all clients write it with a capital

  friend bool operator==(const PrivateMeetupData&, const PrivateMeetupData&) = default;
};
BOOST_DESCRIBE_STRUCT(PrivateMeetupData, (), (SceneName, RoomId, StartDate, EndDate))

/// A date that was read from a text, as UTC: unless it names its zone, it is that already.
engine::DateTime AsUtc(const engine::DateTime& date);
/// For people, in the zone and the language of the device. Empty for a date that nobody knows.
std::string LocalDateText(const engine::DateTime& utc);

}  // namespace zevrin::rooms
