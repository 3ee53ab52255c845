#pragma once
#include "games/race/RaceRecords.h"
#include "games/race/RaceRequest.h"

namespace zevrin::games::race {

/// Tells how fast the player has been, as texts like "01:23:45".
class CompetitionRecord : public RaceRequest {
 public:
  engine::Event<std::string> OnError;
  engine::Event<std::string> onLastRecordUpdate;
  engine::Event<std::string> onBestRecordUpdate;
  RecordData recordData;  // as last read
  bool updateOnEnable = true;

  /// Takes the place of a reading under way.
  void GetRecord();
  void GetRecordDelayed(float seconds);

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine Read();
  void Tell(const std::string& body, const std::optional<RecordResponse>& answer);

  bool isUpdating_ = false;
};
BOOST_DESCRIBE_STRUCT(CompetitionRecord, (),
                      (OnError, onLastRecordUpdate, onBestRecordUpdate, recordData, updateOnEnable,
                       GetRecord, GetRecordDelayed))

}  // namespace zevrin::games::race
