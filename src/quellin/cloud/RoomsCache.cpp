#include "quellin/cloud/RoomsCache.h"

#include <algorithm>

#include "quellin/cloud/Tell.h"

namespace quellin::cloud {

void RoomsCache::ClearRooms() {
  rooms_.clear();
  Announce();
}

void RoomsCache::PopulateRooms(const std::vector<RoomData>& rooms) {
  for (const auto& room : rooms) {
    if (const auto known = Find(room); known != rooms_.end()) {
      *known = room;
    } else {
      rooms_.push_back(room);
    }
  }
  Announce();
}

void RoomsCache::RemoveRoom(const RoomData& room) {
  const auto known = Find(room);
  if (known == rooms_.end()) return;
  rooms_.erase(known);
  Announce();
}

std::vector<RoomData>::iterator RoomsCache::Find(const RoomData& room) {
  return std::ranges::find(rooms_, key_(room), key_);
}

void RoomsCache::Announce() const {
  Tell(OnRoomsUpdated, endpoint_, rooms_);
}

}  // namespace quellin::cloud
