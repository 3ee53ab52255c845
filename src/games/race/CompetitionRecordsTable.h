#pragma once
#include "engine/scene/SharedReference.h"
#include "engine/ui/Label.h"
#include "games/race/RaceRequest.h"
#include "session/BaseZevResponse.h"

namespace zevrin::games::race {

struct SkyrushProfile {
  std::string skyrush_name;
};
BOOST_DESCRIBE_STRUCT(SkyrushProfile, (), (skyrush_name))

struct RecordTableData {
  int user_id = 0;
  int best_result = 0;  // milliseconds
  SkyrushProfile profile;
};
BOOST_DESCRIBE_STRUCT(RecordTableData, (), (user_id, best_result, profile))
using RecordTableResponse = session::ZevResponse<std::vector<RecordTableData>>;

/// The ten fastest of a period, and what each would win.
///
/// A row is a copy of a template, which has an image and the labels "Number", "Name", "Time" and
/// "Prize" as its children. Rows are put beside the templates; of what is there, the first three
/// stay: a heading and the two templates.
class CompetitionRecordsTable : public RaceRequest {
 public:
  engine::Ref<engine::Label> _prizePoolText;  // "1000.5"; without a number no prizes are shown
  engine::IntReference currentPeriod;
  engine::Event<std::string> OnError;
  engine::Ref<engine::SceneObject> PlayerRecordUITemplate;
  engine::Ref<engine::SceneObject> MyRecordUITemplate;  // for who is signed in
  bool updateOnEnable = true;

  /// Takes the place of a reading under way.
  void GetRecord();
  void GetRecordDelayed(float seconds);
  void SetPrizeText(engine::Ref<engine::Label> text) { _prizePoolText = text; }

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine ReadWinners();
  engine::Routine ReadName();
  void ShowRows(const std::vector<RecordTableData>& winners);
  void AddRow(std::size_t index, const RecordTableData& winner);
  std::string PrizeText(std::size_t index) const;

  bool isUpdating_ = false;
};
BOOST_DESCRIBE_STRUCT(CompetitionRecordsTable, (),
                      (_prizePoolText, currentPeriod, OnError, PlayerRecordUITemplate,
                       MyRecordUITemplate, updateOnEnable, GetRecord, GetRecordDelayed,
                       SetPrizeText))

}  // namespace zevrin::games::race
