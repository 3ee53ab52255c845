/*
 * Holds the answers and requests of stacking: the balance with its profit, the harvest, and the
 * generators on plots. The two queries differ in their address and answer type, while the harvest
 * builds on HarvestRequest. The structs are plain data, each followed by a description that names
 * its members. Boost.Describe knows only the members named there, so a new field has to be added
 * in both places.
 */
#pragma once
#include "commerce/HarvestRequest.h"
#include "session/SignInRequests.h"

// Tokens that are stacked in the generators of plots earn a profit, which their owner harvests.
namespace zevrin::commerce::wallet {

// The sums stay text as they were received, so no digit is lost before a screen formats them.
struct StackingDataBalance {
  std::string balance, balance_usd, profit, profit_usd, profit_rate;
};
BOOST_DESCRIBE_STRUCT(StackingDataBalance, (),
                      (balance, balance_usd, profit, profit_usd, profit_rate))

struct StackingData {
  // HarvestStackingUI::Setup unpacks this struct by position. Swapping my and other would still
  // compile, but would show each stake in the other's place.
  StackingDataBalance my, other;   // his own stake, and that of other people
  std::string profit_accumulated;  // ready to be harvested
};
BOOST_DESCRIBE_STRUCT(StackingData, (), (my, other, profit_accumulated))
using StackingGetResponse = session::ZevResponse<StackingData>;

class GetBalanceStacking : public session::BaseZevApiBearerGetRequest<StackingGetResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/user/balance/stacking"); }
};
BOOST_DESCRIBE_STRUCT(GetBalanceStacking,
                      (session::BaseZevApiBearerGetRequest<StackingGetResponse>), ())

using StackingCollect = SuccessResponse;
using StackingCollectResponse = BoolDataResponse;

class BalanceStackingCollectRequest : public HarvestRequest {
 protected:
  std::string CreateUrl() override {
    return session::ApiUrl("/api/v1/user/balance/stacking/collect");
  }
  // The form is empty: the request names no amount, and the address alone says what is wanted.
  engine::WebForm CreateForm() override {
    engine::LogInfo("Balance Stacking Collect Request", this);
    return {};
  }
};
BOOST_DESCRIBE_STRUCT(BalanceStackingCollectRequest, (HarvestRequest), ())

/// Somebody's stake in a generator.
struct Stacking {
  int id = 0;
  std::string amount;
  int is_owner = 0;
  std::string annual_rate, sharing_rate;
  int is_active = 0;
  std::string color, expire_at, created_at, updated_at;
  session::ZevUser user;
};
BOOST_DESCRIBE_STRUCT(Stacking, (),
                      (id, amount, is_owner, annual_rate, sharing_rate, is_active, color, expire_at,
                       created_at, updated_at, user))

struct Generators {
  int id = 0;
  // GeneratorWithFillUI cuts off exactly " %", with the space, before it reads the number.
  std::string fullness;  // "45 %"
  int parcel_id = 0, user_id = 0, x = 0, y = 0;
  int amount_stacked = 0, amount_left = 0, capacity = 0;
  int is_public = 0;
  std::vector<Stacking> stacking;
};
BOOST_DESCRIBE_STRUCT(Generators, (),
                      (id, fullness, parcel_id, user_id, x, y, amount_stacked, amount_left,
                       capacity, is_public, stacking))

/// A plot with its generators.
struct GeneratorsData {
  int id = 0, user_id = 0, x = 0, y = 0;
  int amount_stacked = 0;
  // A row of GeneratorTemplateUI draws at most the first five of these, so their order decides
  // which are seen.
  std::vector<Generators> generators;
};
BOOST_DESCRIBE_STRUCT(GeneratorsData, (), (id, user_id, x, y, amount_stacked, generators))
using GetGeneratorsResponse = session::ZevResponse<std::vector<GeneratorsData>>;

class GetGeneratorsRequest : public session::BaseZevApiBearerGetRequest<GetGeneratorsResponse> {
 public:
  // Goes into the query as it stands, so it has to be set before the request is sent.
  std::string Type = "my";

 protected:
  std::string CreateUrl() override {
    // Built as a form so that Encode takes care of special characters in the value; "my" becomes
    // "type=my".
    const engine::WebForm query{{"type", Type}};
    return session::ApiUrl("/api/v1/user/parcels/generators?" + query.Encode().body);
  }
};
BOOST_DESCRIBE_STRUCT(GetGeneratorsRequest,
                      (session::BaseZevApiBearerGetRequest<GetGeneratorsResponse>), (Type))

}  // namespace zevrin::commerce::wallet
