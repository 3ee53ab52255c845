/*
 * Measures the time between two lines, driven by their onReached events, and reports it each frame
 * and at the end. Apart from its public fields, all clocks share one run_ and one lap_, which hold
 * what was really run from line to line.
 */
#include "games/race/CompetitionTimeTracker.h"

#include "engine/loop/Clock.h"

namespace zevrin::games::race {

namespace {

float Now() {
  return static_cast<float>(engine::Clock::Now());
}

/// A scene can also call the clock by the events of its lines. Then it names none.
bool IsRunAcross(const engine::Ref<FinishLineTrigger>& line) {
  return line ? line->IsCrossed() : FinishLineTrigger::IsAnyCrossed();
}

}  // namespace

void CompetitionTimeTracker::WhenCreated() {
  if (startingLine) startingLine->onReached.Add(this, &CompetitionTimeTracker::OnStartCompetition);
  if (finishingLine) finishingLine->onReached.Add(this, &CompetitionTimeTracker::OnEndCompetition);
}

void CompetitionTimeTracker::OnStartCompetition() {
  isInProgress = true;
  startTime = Now();
  run_ = {IsRunAcross(startingLine) ? this : nullptr, startTime};
  lap_.reset();
  onStart.Raise(startTime);
}

void CompetitionTimeTracker::EachFrame() {
  if (isInProgress) onTimeUpdate.Raise(Now() - startTime);
}

void CompetitionTimeTracker::OnEndCompetition() {
  isInProgress = false;
  finishTime = Now();
  competitionTime = finishTime - startTime;
  const bool isRun = run_.clock == this && IsRunAcross(finishingLine);
  // Counts from run_, not from the public startTime. Started at 10 and finished at 72.5, the lap
  // is 62.5. It is set before onFinish, so listeners can already take it.
  lap_ = isRun ? std::optional(finishTime - run_.startTime) : std::nullopt;
  run_ = {};
  onTimeUpdate.Raise(competitionTime);
  onFinish.Raise(competitionTime);
}

bool CompetitionTimeTracker::TakeLap(float seconds) {
  // Empties the lap even if the time is wrong: after a try with 60, the true 62.5 fails too.
  return std::exchange(lap_, std::nullopt) == seconds;
}

}  // namespace zevrin::games::race
