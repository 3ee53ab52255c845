#pragma once
#include <cstdint>
#include <deque>
#include <set>
#include <string>
#include <vector>

#include "rooms/Acquaintances.h"
#include "rooms/LinePace.h"

namespace zevrin::rooms {

/// What others have written while the local player's line, or theirs, was away. Each author tells
/// him his own lines, also some that he may have read; he takes those that he hasn't. So nobody has
/// to know when whose line was away.
class Missed {
 public:
  Missed(const Chat& own, const Acquaintances& others) : own_(own), others_(others) {}

  void EachFrame();
  void LoseConnection(bool isCutOff);
  /// He has been put out: what is said until he is back isn't for him.
  void Leave();
  /// How long ago he came, if he was cut off since; else 0.
  double MissedFor() const;

  void Hear(const std::string& author, const std::string& line);
  /// It went before he could read it.
  void Forget(const std::string& author, const std::string& line);
  void Take(const Aside& told, quellin::ClientID by);

  /// Whether somebody is about to tell what he wrote before: what he writes now waits for that.
  bool ExpectsMoreFrom(const Chat& person) const;
  /// What he has been told, if that is all.
  void Show();

 private:
  struct Line {
    std::string author, text;
    double time = 0;          // when it was sent
    std::int64_t number = 0;  // 0: not known yet, as lines come without it
  };
  struct ToldLine {
    Line line;
    quellin::ClientID by;
  };

  bool IsBack(const Chat& author) const;
  bool HasHeard(const Line& told);
  void Remember(const Line& line);

  const Chat& own_;
  const Acquaintances& others_;
  std::deque<Line> heard_;
  std::vector<ToldLine> told_;            // and not shown yet
  double showsAt_ = 0;                    // them
  std::set<quellin::ClientID> haveTold_;  // all that they had to tell
  LinePace pace_{100};                    // nobody honest has more to tell
  double came_ = 0;                       // into the company; 0: he isn't there
  bool wasCutOff_ = false;
};

}  // namespace zevrin::rooms
