#pragma once
#include <map>
#include <optional>

#include "games/race/BoosterRecords.h"
#include "games/race/RaceRequest.h"
#include "session/Transaction.h"

namespace zevrin::games::race {

/// Tells how many of a booster the player has and what one costs, each time that it is switched on.
/// All of them share one catalogue, which the first one reads.
class GetBoostersRequest : public RaceRequest {
 public:
  int id = 0;
  engine::Event<int> onSuccess;
  engine::Event<std::string> onSuccessPrice;  // "10 ZVN"
  engine::Event<> onError;
  std::optional<BoostersInfo> BoosterInfoVar;  // once it is known

  void GetBoostersAmount();

 protected:
  void WhenEnabled() override { GetBoostersAmount(); }

 private:
  engine::Routine Read();
  engine::Routine ReadCatalogue();
  engine::Routine ReadAmount(BoostersInfo booster);
  void Miss(const engine::WebRequest& request, const std::string& what);

  bool isMissing_ = false;  // what it has just asked for
  inline static std::map<int, BoostersInfo> idToBoosterInfo_;
  inline static bool isUpdatingBoostersList_ = false;
};
BOOST_DESCRIBE_STRUCT(GetBoostersRequest, (),
                      (id, onSuccess, onSuccessPrice, onError, GetBoostersAmount))

/// Buys a booster for the player's balance, one purchase at a time.
class BuyBoostersRequest : public RaceRequest, public session::Transaction {
 public:
  std::string room_uid;
  int booster_id = 0;
  engine::Event<int> onSuccess;         // how many were bought
  engine::Event<int> onSuccessOffline;  // ten times as many: switched off, it asks nobody
  engine::Event<> onError;

  void SetRoomUid(const std::string& room) { room_uid = room; }
  void BuyBooster(int amount);

 private:
  std::string Ordered() const override { return engine::ToText(booster_id); }
  const char* RefusalKey() const override;
  const char* SuccessKey() const override { return ui::AppConstants::PaymentSuccess; }

  engine::RunningRoutine purchase_;
};
BOOST_DESCRIBE_STRUCT(BuyBoostersRequest, (),
                      (room_uid, booster_id, onSuccess, onSuccessOffline, onError, SetRoomUid,
                       BuyBooster))

/// The same purchase as one line of an order, see PostBoostersRequestsManager.
class PostBoostersApiRequest : public session::TransactionRequest<BoosterResponse> {
 public:
  int booster_id = 0;
  std::string amount;
  std::string room_uid;
  engine::Event<int> OnAmountResponse;

  void SetAmount(const std::string& text) { amount = text; }
  void SetSceneName(const std::string& room) { room_uid = room; }

 protected:
  std::string CreateUrl() override;
  engine::WebForm CreateForm() override;
  void OnSuccessCallback(const BoosterResponse& response) override;
  std::string Ordered() const override { return engine::ToText(booster_id); }
  const char* SuccessKey() const override { return ui::AppConstants::PaymentSuccess; }
};
BOOST_DESCRIBE_STRUCT(PostBoostersApiRequest, (session::TransactionRequest<BoosterResponse>),
                      (booster_id, amount, room_uid, OnAmountResponse, SetAmount, SetSceneName))

/// Tells the backend that a booster was used, unless it is switched off.
class UseBoosterRequest : public RaceRequest, public session::Transaction {
 public:
  engine::Event<int> onSuccessRemainsAmount;
  engine::Event<> onError;

  void UseBooster(int typeId);

 private:
  bool IsClicked() const override { return false; }
  session::Outcome Judge(const engine::WebRequest& request) const override {
    return session::Outcome::OfRecord(request);
  }
};
BOOST_DESCRIBE_STRUCT(UseBoosterRequest, (), (onSuccessRemainsAmount, onError, UseBooster))

}  // namespace zevrin::games::race
