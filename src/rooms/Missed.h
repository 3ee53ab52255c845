#pragma once
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "rooms/Acquaintances.h"

namespace zevrin::rooms {

/// What others have written while the local player's line, or theirs, was away. Each author tells
/// him his own lines, also some that he may have read; he takes those that he hasn't. So nobody has
/// to know when whose line was away.
class Missed {
 public:
  Missed(const Chat& own, const Acquaintances& others) : own_(own), others_(others) {}

  void EachFrame();
  /// Cut off, or led to others by the program; else he leaves.
  void LoseConnection(bool isCutOff);
  /// What is said until he is back isn't for him, whenever he is told it.
  void Leave();
  /// Where he is, or was last; empty: he has been in no room yet.
  const std::string& Place() const { return key_; }
  /// How long ago he came, if he was cut off since; else 0.
  double MissedFor() const;

  struct Line {
    std::string author, text;
    std::int64_t number = 0;  // see Outbox; 0: an earlier program's that he has heard himself
    double time = 0;          // when it was sent
  };
  /// Whether he hasn't read it yet. Now he has.
  bool IsNew(const Line& line);
  void Take(const Aside& told, quellin::ClientID by);

  /// Whether somebody is about to tell what he wrote before: what he writes now waits for that.
  bool ExpectsMoreFrom(const Chat& person) const;
  /// What he has been told, if that is all.
  void Show();

 private:
  struct ToldLine : Line {
    quellin::ClientID by;
  };

  void Come();
  void NoteDoors();
  bool WasHere(double time) const;

  static constexpr int kMostOfEach = 300;  // nobody has more to tell

  const Chat& own_;
  const Acquaintances& others_;
  inline static std::map<std::string, std::deque<Line>> read_;  // by the player's name
  std::vector<ToldLine> told_;                                  // and not shown yet
  double showsAt_ = 0;                                          // them
  std::map<quellin::ClientID, int> counts_;  // of what each has told; the most once that was all
  double came_ = 0;                          // into the company; 0: he isn't there
  std::string key_;                          // of the note on his doors
  std::vector<double> doors_;                // when he left the space, came again, left ...; UTC
  double noted_ = 0;                         // when they were
  bool wasCutOff_ = false;
};

}  // namespace zevrin::rooms
