#pragma once
#include "games/TicketRequest.h"

namespace zevrin::games {

/// Gets the player a ticket. One that he has already is as good.
class BuyTicketRequest : public TicketRequest {
 public:
  void BuyTicket();

 private:
  engine::Routine Buy();
};
BOOST_DESCRIBE_STRUCT(BuyTicketRequest, (TicketRequest), (BuyTicket))

}  // namespace zevrin::games
