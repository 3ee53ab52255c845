#pragma once
#include <cstdint>
#include <deque>
#include <map>
#include <string>

#include "rooms/Acquaintances.h"
#include "rooms/LinePace.h"

namespace zevrin::rooms {

/// What the local player writes. A line goes to all who are in the room. One that he writes without
/// a connection, or that may have gone down with it, is for those who were there with him when it
/// broke: each is told it alone, as soon as he is known again. If one of them has no card, all read
/// it. What he writes before he has met anybody is for whoever is in the space then. If he leaves
/// before all have been told, that waits until he is back.
///
///           | it is sent | the server has it | the connection is lost
///   Waiting | OnWay      |                   | Waiting, for those who were there
///   OnWay   |            | There             | Waiting, for those who were there
class Outbox {
 public:
  Outbox(const Chat& own, const Acquaintances& others) : own_(own), others_(others) {}

  void Write(const std::string& text);
  void EachFrame();
  void LoseConnection();
  void ComeTo(const std::string& place);
  void Leave();
  /// All that he may not have read.
  void Tell(const Acquaintances::Asker& asker);

 private:
  using Identities = Acquaintances::Identities;
  enum class Stage { Waiting, OnWay, There };
  struct Line {
    std::string text;
    std::int64_t number = 0;  // the frame in which it went to all; below 0: it hasn't
    double time = 0;          // when it was written, or sent to all
    Stage stage = Stage::Waiting;
    Identities friends;  // who must still be told it alone
  };

  void KeepForFriends(Line& line) const;
  static bool GoesToAll(const Line& line, const Identities& withoutCard);
  void HaveArrived();
  void Send();
  void ShowWhatWaits() const;

  const Chat& own_;
  const Acquaintances& others_;
  std::deque<Line> lines_;
  std::string place_;
  inline static std::map<std::string, std::deque<Line>> left_;  // by place
  LinePace pace_{5};  // of what comes more quickly the others drop some
};

}  // namespace zevrin::rooms
