#pragma once
#include "games/race/FinishLineTrigger.h"
#include "player/interaction/OnFoot.h"

namespace zevrin::games::race {

/// The clock of a race. Each passage of the starting line starts it anew, each of the finishing
/// line stops it. All times are seconds of game time.
class CompetitionTimeTracker : public player::interaction::OnFoot {
 public:
  engine::Ref<FinishLineTrigger> startingLine;
  engine::Ref<FinishLineTrigger> finishingLine;

  engine::Event<float> onStart;       // when that was
  engine::Event<float> onTimeUpdate;  // how long the race has lasted; the last time at its end
  engine::Event<float> onFinish;      // how long it took

  bool isInProgress = false;
  // Of the last race.
  float competitionTime = 0;
  float startTime = 0;
  float finishTime = 0;

  void OnStartCompetition();
  void OnEndCompetition();

  /// Whether the player has just run a race in that time, from line to line. Each counts once.
  static bool TakeLap(float seconds);

  bool MustWalk() const override { return isInProgress; }

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  /// What the player is running, by the clock whose starting line he has crossed last.
  struct Run {
    engine::Ref<CompetitionTimeTracker> clock;
    float startTime;
  };
  inline static Run run_{};
  inline static std::optional<float> lap_;  // the last one, until it is taken
};
BOOST_DESCRIBE_STRUCT(CompetitionTimeTracker, (),
                      (startingLine, finishingLine, onStart, onTimeUpdate, onFinish, isInProgress,
                       competitionTime, startTime, finishTime, OnStartCompetition,
                       OnEndCompetition))

}  // namespace zevrin::games::race
