/*
 * Reads the player's best and last times and raises them as texts. GetRecord() starts Read(),
 * which hands a successful answer to Tell() and asks again after a pause for as long as
 * TellOfMissing() returns true.
 */
#include "games/race/CompetitionRecord.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "games/race/RaceTime.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ReadAnswer.h"
#include "session/Reading.h"
#include "session/ZevConfig.h"

namespace zevrin::games::race {

void CompetitionRecord::WhenEnabled() {
  if (updateOnEnable) GetRecord();
}

void CompetitionRecord::GetRecordDelayed(float seconds) {
  CallLater(&CompetitionRecord::GetRecord, seconds);
}

void CompetitionRecord::GetRecord() {
  if (isUpdating_) StopRoutines();
  // A stopped Read() never gets to clear the flag itself. Without this it would stay set when no
  // new reading starts below.
  isUpdating_ = false;
  if (!IsActiveAndEnabled()) {
    engine::LogWarning("[CompetitionRecord] " + Owner().name +
                       " is inactive or disabled, can't get record");
  } else if (session::ZevConfig::IsTokenSet()) {
    StartRoutine(Read());
  }
}

engine::Routine CompetitionRecord::Read() {
  isUpdating_ = true;
  // The pause is the loop's step, so the first request goes out at once and only repeats wait.
  for (;; co_await engine::Delay(session::kReadAgain)) {
    const auto request = Get();
    LogInfo("sent request");
    co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    const auto outcome = session::Outcome::OfRecord(request);
    if (request.Result() == engine::WebResult::Success) {
      Tell(request.Body(), session::ReadAnswer<RecordResponse>(request));
    } else {
      LogFailure(outcome, "finished with error: " + request.Error());
      OnError.Raise(request.Error());
    }
    if (!session::TellOfMissing(outcome)) break;
  }
  isUpdating_ = false;
}

void CompetitionRecord::Tell(const std::string& body, const std::optional<RecordResponse>& answer) {
  // Returns before recordData is touched: without a record the former values stay and neither
  // update event is raised.
  if (!answer || answer->data.empty()) return LogError("OnGetRecords result is null: " + body);
  recordData = answer->data.front();
  const auto best = RaceTimeText(recordData.best_result);
  const auto last = RaceTimeText(recordData.last_result);
  LogInfo(engine::Format("{0} bestResult:{1}; lastResult:{2}", recordData.user_id, best, last));
  onBestRecordUpdate.Raise(best);
  onLastRecordUpdate.Raise(last);
}

}  // namespace zevrin::games::race
