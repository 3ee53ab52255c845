#pragma once
#include <string>
#include <vector>

#include "engine/loop/Task.h"
#include "quellin/cloud/RoomData.h"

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
};

}  // namespace quellin::cloud
