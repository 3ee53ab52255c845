#pragma once
#include "games/race/RaceRequest.h"
#include "session/Asker.h"

namespace zevrin::games::race {

/// Tells the backend when the player sets off and how long he took.
class CompetitionRecordSet : public RaceRequest {
 public:
  std::string room_uid = "Air Test";  // the name of the race's scene

  void UseTicket();
  /// In seconds. Switched off, it keeps no records. One is sent until it has arrived, also when the
  /// player leaves the track at once or has to sign in anew: he has given his ticket for it.
  void SetRecord(float competitionTime);

 private:
  engine::Routine StartRace();
  void Send(const engine::WebForm& record, const session::Asker& runner, bool isAgain);
  engine::Routine SeeThrough(engine::WebRequest request, engine::WebForm record,
                             session::Asker runner, bool isAgain);
};
BOOST_DESCRIBE_STRUCT(CompetitionRecordSet, (), (room_uid, UseTicket, SetRecord))

}  // namespace zevrin::games::race
