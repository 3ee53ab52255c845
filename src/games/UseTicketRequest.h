#pragma once
#include "games/TicketRequest.h"

namespace zevrin::games {

/// Tells the backend that the player sets off on a race, for which he gives his ticket.
class UseTicketRequest : public TicketRequest {
 public:
  /// Does nothing while it is switched off.
  void UseTicket();

 private:
  engine::Routine Use();
};
BOOST_DESCRIBE_STRUCT(UseTicketRequest, (TicketRequest), (UseTicket))

}  // namespace zevrin::games
