#pragma once

namespace zevrin::rooms {

/// How long the chat waits for what, in seconds, from the shortest to the longest. They must fit
/// each other, and those of the others' clients, which may be of an earlier version.
struct ChatTimes {
  /// Several who come at once are told together whose client this is.
  static constexpr double kIntroduction = 0.3;
  /// For a new avatar's name, before its lines. It may have none.
  static constexpr double kName = 1;
  /// Several tell somebody who is back what he has missed, and he reads it in order.
  static constexpr double kGathering = 1;
  /// For what somebody who has come wrote before: what he writes now waits for that. It can arrive
  /// late, but a friend is known by his name.
  static constexpr double kStrangersPast = 3, kFriendsPast = 10;
  /// Until two have shown each other their cards, on a bad line. A line can hang for as long.
  static constexpr double kGreeting = 6;
  /// Of a line to another client, so longer than it can hang.
  static constexpr double kLongestWay = 8;
  /// For somebody's card; then he has none. Servers take away sooner who is cut off.
  static constexpr double kCard = 15;
  /// Several who come at once may begin in rooms of their own. By then they are together.
  static constexpr double kArriving = 20;
  /// What is older isn't told any more.
  static constexpr double kMemory = 300;
};

}  // namespace zevrin::rooms
