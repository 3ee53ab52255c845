#include "games/race/CompetitionTimeTracker.h"

#include "engine/loop/Clock.h"

namespace zevrin::games::race {

namespace {

float Now() {
  return static_cast<float>(engine::Clock::Now());
}

}  // namespace

void CompetitionTimeTracker::WhenCreated() {
  if (startingLine) startingLine->onReached.Add(this, &CompetitionTimeTracker::OnStartCompetition);
  if (finishingLine) finishingLine->onReached.Add(this, &CompetitionTimeTracker::OnEndCompetition);
}

void CompetitionTimeTracker::OnStartCompetition() {
  isInProgress = true;
  startTime = Now();
  onStart.Raise(startTime);
}

void CompetitionTimeTracker::EachFrame() {
  if (isInProgress) onTimeUpdate.Raise(Now() - startTime);
}

void CompetitionTimeTracker::OnEndCompetition() {
  isInProgress = false;
  finishTime = Now();
  competitionTime = finishTime - startTime;
  onTimeUpdate.Raise(competitionTime);
  onFinish.Raise(competitionTime);
}

}  // namespace zevrin::games::race
