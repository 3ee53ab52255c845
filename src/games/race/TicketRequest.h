#pragma once
#include "games/race/RaceRequest.h"
#include "session/Transaction.h"

namespace zevrin::games::race {

/// Asks for something that has to do with the ticket for a race.
class TicketRequest : public RaceRequest, public session::Transaction {
 public:
  std::string room_uid;  // the name of the race's scene
  engine::Event<> onSuccess;
  engine::Event<> onError;

  void SetRoomUid(const std::string& uid) { room_uid = uid; }

 protected:
  std::string Ordered() const override { return room_uid; }
  bool IsCostly() const override { return false; }  // he never gets a second one
};
BOOST_DESCRIBE_STRUCT(TicketRequest, (), (room_uid, onSuccess, onError, SetRoomUid))

}  // namespace zevrin::games::race
