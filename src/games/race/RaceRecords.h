#pragma once
#include <string>
#include <vector>

#include "session/BaseZevResponse.h"

// What the backend says about tickets and records. The names are its own.

namespace zevrin::games::race {

struct BuyTicketResult {
  std::string message;
  int round_id = 0;
  int is_have_tiket = 0;  // 1: the player has one now
};
BOOST_DESCRIBE_STRUCT(BuyTicketResult, (), (message, round_id, is_have_tiket))
using BuyTicketResponse = session::ZevResponse<BuyTicketResult>;

struct UseTicketResult {
  std::string result;  // "error": he may not race
  std::string message;
};
BOOST_DESCRIBE_STRUCT(UseTicketResult, (), (result, message))
using UseTicketResponse = session::ZevResponse<UseTicketResult>;

struct RecordData {
  int user_id = 0;
  // Milliseconds.
  int best_result = 0;
  int last_result = 0;
};
BOOST_DESCRIBE_STRUCT(RecordData, (), (user_id, best_result, last_result))
using RecordResponse = session::ZevResponse<std::vector<RecordData>>;

}  // namespace zevrin::games::race
