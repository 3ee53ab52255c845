#pragma once
#include "games/race/TicketRequest.h"

namespace zevrin::games::race {

/// Tells the backend that the player sets off on a race, for which he gives his ticket.
class UseTicketRequest : public TicketRequest {
 public:
  /// Does nothing while it is switched off.
  void UseTicket();

 private:
  session::Outcome Judge(const engine::WebRequest& request) const override {
    return session::Outcome::OfRecord(request);
  }
  void Finish(const engine::WebRequest& request);
};
BOOST_DESCRIBE_STRUCT(UseTicketRequest, (TicketRequest), (UseTicket))

}  // namespace zevrin::games::race
