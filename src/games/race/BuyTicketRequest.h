#pragma once
#include "games/race/TicketRequest.h"

namespace zevrin::games::race {

/// Gets the player a ticket. One that he has already is as good.
class BuyTicketRequest : public TicketRequest {
 public:
  /// One at a time.
  void BuyTicket();

 private:
  bool IsClicked() const override { return false; }  // he crosses a line
  session::Outcome Judge(const engine::WebRequest& request) const override;
  void Finish(const engine::WebRequest& request);

  engine::RunningRoutine purchase_;
};
BOOST_DESCRIBE_STRUCT(BuyTicketRequest, (TicketRequest), (BuyTicket))

}  // namespace zevrin::games::race
