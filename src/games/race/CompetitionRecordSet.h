#pragma once
#include "games/race/RaceRequest.h"

namespace zevrin::games::race {

/// Tells the backend when the player sets off and how long he took.
class CompetitionRecordSet : public RaceRequest {
 public:
  std::string room_uid = "Air Test";  // the name of the race's scene

  void UseTicket();
  /// In seconds. Switched off, it keeps no records. One arrives also when the player leaves the
  /// track at once.
  void SetRecord(float competitionTime);

 private:
  engine::Routine StartRace();
  engine::Routine Send(engine::WebRequest request);
};
BOOST_DESCRIBE_STRUCT(CompetitionRecordSet, (), (room_uid, UseTicket, SetRecord))

}  // namespace zevrin::games::race
