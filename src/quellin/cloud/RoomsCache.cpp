/*
 * Keeps the rooms in a vector in which each key stands once, and shows listeners the whole of it
 * after a change.
 */
#include "quellin/cloud/RoomsCache.h"

#include <algorithm>
#include <unordered_map>

#include "quellin/cloud/Tell.h"

namespace quellin::cloud {

int RoomsCache::BeginList() {
  const int number = ++lists_;
  rooms_.clear();
  Announce();
  return number;
}

void RoomsCache::EndList(int number, const std::vector<RoomData>& rooms) {
  // With lists 1 and 2 begun, the answer to 1 is dropped even if it comes last.
  if (number == lists_) PopulateRooms(rooms);
}

void RoomsCache::PopulateRooms(const std::vector<RoomData>& rooms) {
  std::unordered_map<std::uint64_t, std::size_t> places;
  for (const auto& room : rooms_) places.emplace(key_(room), places.size());
  for (const auto& room : rooms) {
    // With keys 5 and 7 cached, another 7 overwrites index 1, while a 9 is appended at index 2.
    const auto [place, isNew] = places.emplace(key_(room), rooms_.size());
    isNew ? rooms_.push_back(room) : void(rooms_[place->second] = room);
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
