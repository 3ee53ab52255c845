/*
 * Fills a table with a period's winners and the share of the prize fund for each place.
 * GetRecord() starts two routines: ReadWinners() fetches the list, repeating while TellOfMissing()
 * returns true, and gives it to ShowRows(), which replaces the old rows through AddRow().
 * ReadName() makes its own request and only logs the result. Prizes are worked out from the fund's
 * label while the rows are being filled, so a later change of that text doesn't reach them.
 */
#include "games/race/CompetitionRecordsTable.h"

#include <array>

#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/ui/Image.h"
#include "games/race/RaceTime.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Environment.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"
#include "session/Reading.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"
#include "ui/ShownNumber.h"

namespace zevrin::games::race {

using engine::Format, engine::Ref, engine::SceneObject, engine::WebResult;
using session::AbstractZevAPIRequest, session::ApiUrl, session::ZevConfig;

namespace {

const std::string kTag = "[CompetitionRecordTable] ";
// Shares for the first five places, 100 percent together. PrizeText() gives lower places 0.
constexpr std::array kPercentByPlace{50, 30, 12, 5, 3};
// The templates must stay among these, since AddRow() copies them at each filling.
constexpr std::size_t kLastingChildren = 3;

void Write(const SceneObject& row, std::string_view cell, std::string text) {
  const Ref place = row.GetTransform().Find(cell);
  Ref(place->Owner().GetDownwards<engine::Label>(engine::Seen::All))->text = std::move(text);
}

}  // namespace

void CompetitionRecordsTable::WhenEnabled() {
  if (updateOnEnable) GetRecord();
}

void CompetitionRecordsTable::GetRecordDelayed(float seconds) {
  CallLater(&CompetitionRecordsTable::GetRecord, seconds);
}

void CompetitionRecordsTable::GetRecord() {
  if (isUpdating_) StopRoutines();
  StartRoutine(ReadWinners());
  StartRoutine(ReadName());
}

engine::Routine CompetitionRecordsTable::ReadWinners() {
  isUpdating_ = true;
  engine::LogInfo(kTag + " GetRecordTable");
  for (;; co_await engine::Delay(session::kReadAgain)) {
    // Built anew in each round, so a repeat asks for the period that is set by then.
    const auto path =
        Format("/api/v1/skyrush/records/history/winners/{0}?limit=10", currentPeriod.Get());
    const auto request = session::BearerGet(ApiUrl(path));
    co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
    const auto outcome = session::Outcome::OfRecord(request);
    if (request.Result() != WebResult::Success) {
      session::NoteFailure(outcome, kTag + "GetRecordTable error: " + request.Error(), this);
      OnError.Raise(request.Error());
    } else if (const auto answer = session::ReadAnswer<RecordTableResponse>(request)) {
      engine::LogInfo(kTag + "GetRecordTable success: \n" + request.Body());
      ShowRows(answer->data);
      // Leaves without asking TellOfMissing(). Failed or unreadable answers go on to it, and the
      // old rows stay on show meanwhile.
      break;
    } else {
      engine::LogError(kTag + "result == null", this);
    }
    if (!session::TellOfMissing(outcome)) break;
  }
  isUpdating_ = false;
}

engine::Routine CompetitionRecordsTable::ReadName() {
  engine::LogInfo(kTag + "GetSkyrushName request");
  const auto request = session::BearerGet(ApiUrl("/api/v1/user/profile/get-skyrush-name"));
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() == WebResult::Success) {
    engine::LogInfo(kTag + "name request finished successfully ");
  } else {
    session::NoteFailure(session::Outcome::Of(request),
                         kTag + "name request finished with error: " + request.Error(), this);
  }
}

void CompetitionRecordsTable::ShowRows(const std::vector<RecordTableData>& winners) {
  const auto& old = Ref(PlayerRecordUITemplate->GetTransform().Parent())->Children();
  // The index moves on while rows are destroyed, which relies on the list of children keeping its
  // length during the loop. Of 13 children, 3 to 12 go. With no winners, just the lasting ones
  // remain.
  for (std::size_t i = kLastingChildren; i < old.size(); ++i) {
    old[i]->Owner().SetActive(false);  // it takes no room from now on
    Destroy(&old[i]->Owner());
  }
  for (std::size_t i = 0; i < winners.size(); ++i) AddRow(i, winners[i]);
}

void CompetitionRecordsTable::AddRow(std::size_t index, const RecordTableData& winner) {
  // The order matters: the profile is only read once somebody is known to be signed in.
  const bool isMine =
      ZevConfig::IsLoggedIn() && winner.user_id == ZevConfig::userProfile()->user_id;
  // Both kinds of row go under the parent of PlayerRecordUITemplate, as that is the place
  // ShowRows() clears.
  auto& row = Copy(*(isMine ? MyRecordUITemplate : PlayerRecordUITemplate),
                   PlayerRecordUITemplate->GetTransform().Parent());
  if (auto* stripe = row.Get<engine::Image>()) stripe->SetEnabled(index % 2 == 0);
  const std::string& name = winner.profile.skyrush_name;
  Write(row, "Number", Format("{0})", index + 1));
  Write(row, "Name", name.empty() ? Format("user{0}", winner.user_id) : name);
  Write(row, "Time", RaceTimeText(winner.best_result));
  Write(row, "Prize", PrizeText(index));
  // Comes last, when the cells have been filled in.
  row.SetActive(true);
}

std::string CompetitionRecordsTable::PrizeText(std::size_t index) const {
  const auto fund = _prizePoolText ? ui::ShownNumber::In(*_prizePoolText) : std::nullopt;
  // A fund of "1000.5" gives index 2, the third place, 12 percent: 120.06 ZVN. The text is empty
  // only if no fund can be read; sixth place and below show 0 ZVN.
  const auto pool = engine::ParseNumber<double>(fund ? ToText(*fund) : "");
  if (!pool) return "";
  const int percent = index < kPercentByPlace.size() ? kPercentByPlace[index] : 0;
  return Format(engine::Culture::Current(), "{0} ZVN", static_cast<float>(*pool * percent / 100));
}

}  // namespace zevrin::games::race
