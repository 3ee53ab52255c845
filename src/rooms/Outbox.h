#pragma once
#include <cstdint>
#include <deque>
#include <string>

#include "rooms/Acquaintances.h"
#include "rooms/LinePace.h"

namespace zevrin::rooms {

/// What the local player writes. A line goes to all who are in the room. One that he writes without
/// a connection, or that may have gone down with it, is for those who were there with him: each is
/// told it alone, as soon as he is known again. If one of them has no card, all read it.
///
///           | it is sent | the server has it | the connection is lost
///   Waiting | OnWay      |                   | Waiting, for those who were there
///   OnWay   |            | There             | Waiting, for those who were there
class Outbox {
 public:
  Outbox(const Chat& own, const Acquaintances& others) : own_(own), others_(others) {}

  void Write(const std::string& line);
  void EachFrame();
  void LoseConnection();
  /// All that he may not have read.
  void Tell(const Acquaintances::Asker& asker);

 private:
  enum class Stage { Waiting, OnWay, There };
  struct Line {
    std::string text;
    std::int64_t number = 0;  // no other has it; below 0: nobody can have read it yet
    double time = 0;          // when it was written, or sent to all
    bool isForFriends = false;
    Stage stage = Stage::Waiting;
    double told = 0;  // when the first friend was told it
  };

  static bool GoesToAll(const Line& line, const Acquaintances::Company& company);
  bool IsExpectingFriends() const;
  void Send();
  void ShowWhatWaits() const;

  const Chat& own_;
  const Acquaintances& others_;
  std::deque<Line> lines_;
  LinePace pace_{5};  // of what comes more quickly the others drop some
};

}  // namespace zevrin::rooms
