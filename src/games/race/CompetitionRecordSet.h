#pragma once
#include "games/race/LapSender.h"

namespace zevrin::games::race {

/// Tells the backend when the player sets off and how long he took.
class CompetitionRecordSet : public LapSender {
 public:
  std::string room_uid = "Air Test";  // the name of the race's scene

  void UseTicket();
  /// In seconds. Switched off, it keeps no records. A downloaded space can only enter what the
  /// player has just run there, as the race's clock has told it.
  void SetRecord(float competitionTime);

 private:
  engine::Routine StartRace();
  bool Counts(float competitionTime) const;
};
BOOST_DESCRIBE_STRUCT(CompetitionRecordSet, (), (room_uid, UseTicket, SetRecord))

}  // namespace zevrin::games::race
