#pragma once
#include <string>
#include <vector>

#include "engine/loop/Task.h"
#include "quellin/cloud/RoomsCache.h"

namespace quellin::cloud {

/// Lists, makes and removes rooms: those of the cloud or those of a server nearby. What fails does
/// so with a RequestException or a ResponseDeserializationException.
class IRoomsService {
 public:
  virtual ~IRoomsService() = default;

  /// The rooms that have all these tags.
  virtual engine::Task<std::vector<RoomData>> FetchRooms(std::vector<std::string> tags = {}) = 0;
  virtual engine::Task<RoomData> CreateRoom(const RoomCreationOptions& options) = 0;
  virtual engine::Task<> RemoveRoom(const RoomData& room) = 0;

  /// Empty from the start of a fetch to its answer, and after one that has failed.
  virtual RoomsCache& Cache() const = 0;
  const std::vector<RoomData>& CachedRooms() const { return Cache().CachedRooms(); }
};

}  // namespace quellin::cloud
