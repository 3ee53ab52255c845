/*
 * Holds the records that the lootbox endpoints answer with, and the requests that list boxes and
 * pools, buy and open. Ids tie them together: a pool's id goes into the purchase, a box's id into
 * the opening, and each becomes the last part of the address. The answers to both orders say
 * through IsComplete whether they hold anything of use. Each type is also described for
 * reflection, member by member.
 */
#pragma once
#include "commerce/wallet/ExchangeRates.h"
#include "engine/text/Encoding.h"
#include "session/Transaction.h"

// A lootbox is bought from a pool with tokens, and opened later. There is a flower in each.

namespace zevrin::commerce::collectables {

/// A box that a person has.
struct LootBoxItem {
  int id = 0;
  int user = 0;
  int transaction = 0;
  // The code compares it with 0 in one place and with 1 in another, so it has to be one of these
  // two.
  int is_opened = 0;  // 1: it is
  int reward = 0;
  // Kept as text. ShowDate reads it when the box is shown, and takes it for UTC unless it names a
  // zone.
  std::string created_at;
};
// A new field has to be listed here as well, or code that goes by the description won't see it.
// The same holds for the other records.
BOOST_DESCRIBE_STRUCT(LootBoxItem, (), (id, user, transaction, is_opened, reward, created_at))

struct LootBoxRoundData {
  int id = 0;
  std::string name;
  // ZevLootboxPool passes over a pool where this is 0. Otherwise it becomes the most that the
  // slider lets the person choose.
  int current_amount = 0;  // boxes that are left
  std::string created_at;
  std::string updated_at;
};
BOOST_DESCRIBE_STRUCT(LootBoxRoundData, (), (id, name, current_amount, created_at, updated_at))

struct LootBoxPools {
  // ZevLootboxPool turns it into text and puts it into LootBoxBuyApiRequest::ID.
  int id = 0;
  LootBoxRoundData loot_box_round;
  wallet::ZVNData data;
  // Multiplied by the chosen count for the total: 3 boxes at 150 cost 450.
  int cost = 0;  // tokens for a box
  std::string rewardpool_type;
  std::string created_at;
};
BOOST_DESCRIBE_STRUCT(LootBoxPools, (),
                      (id, loot_box_round, data, cost, rewardpool_type, created_at))

struct LootBoxBuyData {
  // Judge compares the whole word, so an empty result counts as a refusal too.
  std::string result;   // "success", or it was refused
  std::string message;  // why
};
BOOST_DESCRIBE_STRUCT(LootBoxBuyData, (), (result, message))

/// The flower that was in a box.
struct LootBoxData {
  // The id is the part that the popup shows, as "Flower #" and the number.
  int id = 0, user_id = 0;
  int rarity = 0, age = 0, maturation_speed = 0;
  std::string fruiting_durability;
  int fetus_cost = 0, fetus_amount = 0, lifespan_after_maturation = 0;
  int parent_id_1 = 0, parent_id_2 = 0;
  int fertilizer_info = 0, weed_grow_rate = 0, weed_vulnerability = 0;
  int air = 0, electricity = 0, herbal = 0, glow = 0;
  std::string visuals, planted_at, created_at, updated_at;
};
BOOST_DESCRIBE_STRUCT(LootBoxData, (),
                      (id, user_id, rarity, age, maturation_speed, fruiting_durability, fetus_cost,
                       fetus_amount, lifespan_after_maturation, parent_id_1, parent_id_2,
                       fertilizer_info, weed_grow_rate, weed_vulnerability, air, electricity,
                       herbal, glow, visuals, planted_at, created_at, updated_at))

using LootBoxResponse = session::ZevResponse<std::vector<LootBoxItem>>;
using GetLootBoxPoolsResponse = session::ZevResponse<std::vector<LootBoxPools>>;

struct LootBoxBuyResponse : session::ZevResponse<LootBoxBuyData> {
  // One of the two is enough: a refusal that brings only a message is complete, an answer with
  // both empty isn't.
  bool IsComplete() const { return !data.result.empty() || !data.message.empty(); }
};
BOOST_DESCRIBE_STRUCT(LootBoxBuyResponse, (session::ZevResponse<LootBoxBuyData>), ())

struct LootBoxOpenResponse : session::ZevResponse<LootBoxData> {
  // 0 is the default, which stays when the answer names no flower.
  bool IsComplete() const { return data.id != 0; }
};
BOOST_DESCRIBE_STRUCT(LootBoxOpenResponse, (session::ZevResponse<LootBoxData>), ())

/// Reads the person's boxes.
class GetLootboxRequest : public engine::Component {
 public:
  engine::Event<std::string> OnError;
  engine::Event<std::vector<LootBoxItem>> onUpdate;  // opened ones too
  // Raised for each answer that can be read, before onUpdate.
  engine::Event<bool> OnNullData;                    // whether he has none to open
  std::string path = "/api/v1/lootbox";
  // Set before the events are raised, so a listener can already read the new answer here.
  LootBoxResponse debugResponse;  // the last one

  /// Not while its screen is closed.
  void SendRequest();

 private:
  engine::Routine Read();
  void Update(const LootBoxResponse& answer);
};
BOOST_DESCRIBE_STRUCT(GetLootboxRequest, (),
                      (OnError, onUpdate, OnNullData, path, debugResponse, SendRequest))

class LootboxPoolsGetRequest : public session::BaseZevApiBearerGetRequest<GetLootBoxPoolsResponse> {
 protected:
  // The path is fixed here, whereas GetLootboxRequest keeps its own in a field that can be
  // changed.
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/lootbox/pool"); }
};
BOOST_DESCRIBE_STRUCT(LootboxPoolsGetRequest,
                      (session::BaseZevApiBearerGetRequest<GetLootBoxPoolsResponse>), ())

class LootBoxBuyApiRequest : public session::TransactionRequest<LootBoxBuyResponse> {
 public:
  // Replaced whenever ZevLootboxPool offers a pool, so it can change between two purchases.
  std::string ID;  // of the pool
  // Follows the count on the screen through LootBoxZvnPricingInvoker. The form takes the value at
  // the moment it is made.
  int Amount = 1;

  void SetID(const std::string& id) { ID = id; }
  void SetAmount(int amount) { Amount = amount; }

 protected:
  std::string CreateUrl() override {
    return session::ApiUrl("/api/v1/lootbox/buy/" + engine::PercentEncode(ID));
  }
  engine::WebForm CreateForm() override;
  // Only the pool's id: two orders from one pool give the same text here, whatever their amounts.
  std::string Ordered() const override { return ID; }
  session::Outcome Judge(const engine::WebRequest& request) const override;
  const char* RefusalKey() const override;
  const char* SuccessKey() const override { return ui::AppConstants::LootPurchase; }
};
BOOST_DESCRIBE_STRUCT(LootBoxBuyApiRequest, (session::TransactionRequest<LootBoxBuyResponse>),
                      (ID, Amount, SetID, SetAmount))

class OpenLootBoxRequest : public session::TransactionRequest<LootBoxOpenResponse> {
 public:
  // Set when the popup shows a box, so while an answer is awaited it may already name the next
  // one. Compare answers with SentID() instead.
  std::string ID;  // of the box

  void SetID(const std::string& id) { ID = id; }
  /// Of the one that was opened last, or is being opened.
  const std::string& SentID() const { return sentID_; }

 protected:
  std::string CreateUrl() override {
    return session::ApiUrl("/api/v1/lootbox/open/" + engine::PercentEncode(ID));
  }
  engine::WebForm CreateForm() override;
  std::string Ordered() const override { return ID; }
  const char* SuccessKey() const override { return ui::AppConstants::Done; }

 private:
  // Written when the form is made, and empty until then.
  std::string sentID_;
};
BOOST_DESCRIBE_STRUCT(OpenLootBoxRequest, (session::TransactionRequest<LootBoxOpenResponse>),
                      (ID, SetID))

}  // namespace zevrin::commerce::collectables
