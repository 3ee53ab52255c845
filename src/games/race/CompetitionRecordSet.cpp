/*
 * Posts the start of a race and the time it took, both for room_uid. UseTicket() runs StartRace(),
 * which only logs how that went. SetRecord() turns away a time while switched off or when Counts()
 * denies it, and otherwise passes a filled form to Send().
 */
#include "games/race/CompetitionRecordSet.h"

#include "content/LoadAllCatalogs.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Foreign.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "games/race/CompetitionTimeTracker.h"
#include "games/race/RaceTime.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Outcome.h"
#include "session/PlainRequests.h"

namespace zevrin::games::race {

using engine::WebResult;
using session::AbstractZevAPIRequest;

void CompetitionRecordSet::UseTicket() {
  StartRoutine(StartRace());
}

engine::Routine CompetitionRecordSet::StartRace() {
  const auto request = Post("/start-race", {{"room_uid", room_uid}});
  LogInfo("Start-race request for " + room_uid + "...");
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() == WebResult::Success) {
    LogInfo("Start-race success! \n" + request.Body());
  } else {
    LogFailure(session::Outcome::Of(request), "Start-race failed! Error: " + request.Error());
  }
}

void CompetitionRecordSet::SetRecord(float competitionTime) {
  if (!IsActiveAndEnabled()) {
    return engine::LogWarning(
        "[CompetitionRecordSet] Tried to SetRecord while disabled. Free user?");
  }
  // Comes after the check for being active because Counts() can use up the lap: a call while
  // switched off leaves it to be taken later.
  if (!Counts(competitionTime)) {
    return engine::LogWarning(
        "[CompetitionRecordSet] A space enters a lap that nobody has run there", this);
  }
  const int result = ToMilliseconds(competitionTime);
  engine::WebForm form;
  form.Add("result", result);
  // In UTC, so the date doesn't depend on the player's time zone.
  form.Add("date", FormatDate(engine::DateTime(engine::Clock::Utc()), "yyyy-MM-dd HH:mm"));
  form.Add("room_uid", room_uid);
  form.Add("checkpoint", 1);
  form.Add("is_finish", 1);
  LogInfo(engine::Format("SetRecord request {0} for {1}", result, room_uid));
  Send(form, false);
}

/// A space says itself what its competition is, but not that of another space, and nothing that he
/// hasn't run.
bool CompetitionRecordSet::Counts(float competitionTime) const {
  // Unless foreign content is acting, this is true at once and the lap stays untouched. Otherwise
  // TakeLap() goes first and uses the lap up, even if the room then turns out to belong to another
  // space.
  return !engine::Foreign::Acts() || (CompetitionTimeTracker::TakeLap(competitionTime) &&
                                      !content::LoadAllCatalogs::IsOfAnother(room_uid));
}

}  // namespace zevrin::games::race
