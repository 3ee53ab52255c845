#pragma once
#include <functional>
#include <memory>

#include "engine/json/MathForms.h"
#include "engine/json/TextForms.h"
#include "session/BaseZevApiRequest.h"

// What the backend knows of the stands of all spaces.

namespace zevrin::commerce::collectables {

/// From when to when somebody has a stand, in UTC.
struct RentInfo {
  int id = 0;
  int stand_id = 0;
  std::string rent_start_at;
  std::string rent_end_at;
  int user_id = 0;
  int transaction_id = 0;
  engine::DateTime created_at;
  engine::DateTime updated_at;

  RentInfo() = default;
  RentInfo(int userId, const engine::DateTime& start, const engine::DateTime& end);
};
BOOST_DESCRIBE_STRUCT(RentInfo, (),
                      (id, stand_id, rent_start_at, rent_end_at, user_id, transaction_id,
                       created_at, updated_at))

/// Where a stand is in the world.
struct NFTStandProperties {
  engine::Vector3 position;
  engine::Quaternion rotation;
};
BOOST_DESCRIBE_STRUCT(NFTStandProperties, (), (position, rotation))

struct StandDescription {
  int id = 0;
  std::string uid;  // what its scene calls it
  std::string room_uid;
  int owner = 0;
  int price = 0;  // for a day; below 1: not for rent
  std::string description;
  std::string properties;  // NFTStandProperties as JSON, which the backend quotes once more
  int catalog_nft_id = 0;  // what it shows
  engine::DateTime created_at;
  engine::DateTime updated_at;
  std::vector<std::optional<RentInfo>> rents;
};
BOOST_DESCRIBE_STRUCT(StandDescription, (),
                      (id, uid, room_uid, owner, price, description, properties, catalog_nft_id,
                       created_at, updated_at, rents))

using StandsAllResponse = session::ZevResponse<std::vector<StandDescription>>;
using NFTStandsResponse = StandsAllResponse;

/// Keeps the list of all stands for a scene, and writes their changes: for a space only at a click.
class NFTStandsCollectionRequest : public engine::Component {
 public:
  bool sendOnEnable = false;

  void GetCollection() { StartRoutine(Read()); }
  bool hasDescriptions() const { return !standDescriptions.empty(); }
  /// None if there is none. Who keeps it still has it when a new list has come.
  std::shared_ptr<StandDescription> GetStandDescription(const std::string& uid) const;

  void SendStandPrice(int standID, int price) { StartRoutine(SetPrice_Routine(standID, price)); }
  void SendStandProperties(int standID, const std::string& json) {
    StartRoutine(StoreProperties_Routine(standID, json));
  }
  engine::Routine SetPrice_Routine(int standID, int price,
                                   std::function<void(const std::string&)> callback = {});
  engine::Routine StoreProperties_Routine(
      int standID, std::string json, std::function<void(const StandDescription&)> callback = {});

 protected:
  void WhenEnabled() override {
    if (sendOnEnable) GetCollection();
  }

 private:
  engine::Routine Read();

  std::vector<std::shared_ptr<StandDescription>> standDescriptions;
};
BOOST_DESCRIBE_STRUCT(NFTStandsCollectionRequest, (),
                      (sendOnEnable, GetCollection, SendStandPrice, SendStandProperties))

/// Asks for the stands that the person owns.
class NFTMyStandsRequest : public session::BaseZevApiBearerGetRequest<NFTStandsResponse> {
 public:
  engine::Event<std::vector<StandDescription>> onResponseReceived;

 protected:
  std::string CreateUrl() override;
  void OnSuccessCallback(const NFTStandsResponse& response) override;
  void OnErrorCallback(engine::WebResult result, const std::string& error) override;
};
BOOST_DESCRIBE_STRUCT(NFTMyStandsRequest, (session::BaseZevApiBearerGetRequest<NFTStandsResponse>),
                      (onResponseReceived))

}  // namespace zevrin::commerce::collectables
