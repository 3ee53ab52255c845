#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/IRoomsService.h"

namespace quellin::cloud {

/// The rooms of one region of the cloud.
class CloudRoomsService : public IRoomsService {
 public:
  CloudRoomsService(std::string region, std::shared_ptr<AuthClient> auth,
                    std::string simulatorSlug);

  /// Who asks while the same list is on its way gets that one.
  engine::Task<std::vector<RoomData>> FetchRooms(std::vector<std::string> tags = {}) override;
  engine::Task<RoomData> CreateRoom(const RoomCreationOptions& options) override;
  engine::Task<> RemoveRoom(const RoomData& room) override;
  RoomsCache& Cache() const override { return *cache_; }

  /// A room that the cloud finds fitting; none if there is none.
  engine::Task<std::optional<RoomData>> MatchRoom(std::vector<std::string> tags = {});
  /// Takes a room from the lists. Who knows it can still join.
  engine::Task<> UnlistRoom(const RoomData& room);

  /// Seconds until the last such call can be repeated.
  double GetFetchRoomsCooldown() const { return auth_->GetRequestCooldown(lastFetch_, "GET"); }
  double GetCreateRoomCooldown() const { return auth_->GetRequestCooldown("/rooms", "POST"); }
  double GetRemoveRoomCooldown() const { return auth_->GetRequestCooldown(lastRemoval_, "DELETE"); }

 private:
  const std::string region_;
  const std::shared_ptr<AuthClient> auth_;
  const std::string simulatorSlug_;
  const RoomsCache::Ptr cache_;
  std::map<std::string, engine::Task<std::vector<RoomData>>> lists_;  // on their way, by query
  std::string lastFetch_, lastRemoval_;                               // their whole paths
};

}  // namespace quellin::cloud
