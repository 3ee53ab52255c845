/*
 * Pairs the backend's answers about coins with the requests that fetch them. For both kinds of
 * coins, bearer GET requests read the limits and a transaction request books a coin. The managers
 * listen to these requests, work out from the limits how many coins to show, and send a booking
 * when a coin is touched. The describe macros name the fields, so a renamed member has to be
 * changed there as well.
 */
#pragma once
#include "content/LoadAllCatalogs.h"
#include "session/Transaction.h"

// How many coins may still be collected, and the booking of one.

namespace zevrin::commerce::coins {

// The answer to a booking, shared by both kinds of coins through the aliases below.
struct CoinsCollect {
  bool success = false;
  std::string message;
};
BOOST_DESCRIBE_STRUCT(CoinsCollect, (), (success, message))

struct VantoriaCoinsLimit {
  bool success = false;  // of a person: he is a member
  int limit = 0;
  // ZevVantoriaCoinsManager goes by this value and not by `limit`: it takes the smaller of the
  // total and the personal one.
  int limit_remainder = 0;
};
BOOST_DESCRIBE_STRUCT(VantoriaCoinsLimit, (), (success, limit, limit_remainder))

/// What is left in all, in the room, and for the person.
struct ZvnCoinsLimit {
  std::string message;
  // The smallest of the three decides: 50 in all, 3 in the room and 8 for the person allow 3
  // coins.
  int total_limit = 0;
  int room_limit = 0;
  int user_limit = 0;
};
BOOST_DESCRIBE_STRUCT(ZvnCoinsLimit, (), (message, total_limit, room_limit, user_limit))

using VantoriaCoinsCollect = CoinsCollect;
using ZvnCoinsCollect = CoinsCollect;

struct VantoriaCoinsLimitResponse : session::ZevResponse<VantoriaCoinsLimit> {
  // Here `success` is part of the answer: ZevVantoriaCoinsManager tests the personal one itself,
  // and shows no coins for somebody who isn't a member.
  static constexpr bool isVerdict = true;
};
BOOST_DESCRIBE_STRUCT(VantoriaCoinsLimitResponse, (session::ZevResponse<VantoriaCoinsLimit>), ())

using VantoriaCoinsResponse = session::ZevResponse<VantoriaCoinsCollect>;
using ZvnCoinsLimitResponse = session::ZevResponse<ZvnCoinsLimit>;
using ZvnCoinsResponse = session::ZevResponse<ZvnCoinsCollect>;

/// Of the whole program.
class GetVantoriaLimitApiRequest
    : public session::BaseZevApiBearerGetRequest<VantoriaCoinsLimitResponse> {
 protected:
  std::string CreateUrl() override;
};
BOOST_DESCRIBE_STRUCT(GetVantoriaLimitApiRequest,
                      (session::BaseZevApiBearerGetRequest<VantoriaCoinsLimitResponse>), ())

class GetVantoriaPersonalLimitApiRequest
    : public session::BaseZevApiBearerGetRequest<VantoriaCoinsLimitResponse> {
 protected:
  std::string CreateUrl() override;
};
BOOST_DESCRIBE_STRUCT(GetVantoriaPersonalLimitApiRequest,
                      (session::BaseZevApiBearerGetRequest<VantoriaCoinsLimitResponse>), ())

class PostVantoriaCoinsApiRequest : public session::TransactionRequest<VantoriaCoinsResponse> {
 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  bool IsClicked() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(PostVantoriaCoinsApiRequest,
                      (session::TransactionRequest<VantoriaCoinsResponse>), ())

class GetZVNCoinsLimitApiRequest
    : public session::BaseZevApiBearerGetRequest<ZvnCoinsLimitResponse> {
 public:
  std::string room_uid;

 protected:
  std::string CreateUrl() override;
};
BOOST_DESCRIBE_STRUCT(GetZVNCoinsLimitApiRequest,
                      (session::BaseZevApiBearerGetRequest<ZvnCoinsLimitResponse>), (room_uid))

class PostZvnCoinsApiRequest : public session::TransactionRequest<ZvnCoinsResponse> {
 public:
  // Used twice, in the address and in Spaces(), so that both speak of the same room.
  std::string room_uid;

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  bool IsClicked() const override { return false; }
  session::SpacesMay Spaces() const override {
    return content::LoadAllCatalogs::MayCollectAs(room_uid);
  }
};
BOOST_DESCRIBE_STRUCT(PostZvnCoinsApiRequest, (session::TransactionRequest<ZvnCoinsResponse>),
                      (room_uid))

}  // namespace zevrin::commerce::coins
