#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "quellin/cloud/RoomData.h"
#include "quellin/foundation/Signal.h"

namespace quellin::cloud {

/// The rooms that a service knows of: those that it listed last, with those that it has made or
/// matched and without those that it has removed since.
class RoomsCache {
 public:
  using Ptr = std::shared_ptr<RoomsCache>;
  /// What tells the rooms of a service apart.
  using Key = std::uint64_t (*)(const RoomData&);

  RoomsCache(std::string endpoint, Key key) : endpoint_(std::move(endpoint)), key_(key) {}

  const std::vector<RoomData>& CachedRooms() const { return rooms_; }
  /// After each change: the region or the server's address, and all rooms.
  Signal<const std::string&, const std::vector<RoomData>&> OnRoomsUpdated;

  /// A new list is on its way: clears the rooms, and gives it a number.
  int BeginList();
  /// Unless another list has begun since.
  void EndList(int number, const std::vector<RoomData>& rooms);
  /// One that is known already is replaced.
  void AddRoom(const RoomData& room) { PopulateRooms({room}); }
  void PopulateRooms(const std::vector<RoomData>& rooms);
  void RemoveRoom(const RoomData& room);

 private:
  std::vector<RoomData>::iterator Find(const RoomData& room);
  void Announce() const;

  const std::string endpoint_;
  const Key key_;
  std::vector<RoomData> rooms_;
  int lists_ = 0;
};

}  // namespace quellin::cloud
