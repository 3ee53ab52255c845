#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/json/Json.h"
#include "engine/web/Routes.h"

namespace zevrin::local {

/// Where a replication server has a room.
struct RoomPlace {
  std::string ip = "127.0.0.1";
  int port = 0;
  std::uint16_t roomId = 0;
};

/// A room as somebody wants it.
struct RoomWish {
  std::uint64_t uniqueId;
  std::string secret;
  int maxPlayers;
};

/// Who has the rooms that the cloud only lists. What isn't there isn't asked.
struct RoomHost {
  std::function<RoomPlace(const RoomWish& wish)> open;
  std::function<void(const RoomPlace& place)> close;
  std::function<int(const RoomPlace& place)> countPlayers;
};

/// The rooms of the local cloud. Network thread only.
class CloudRoomList {
 public:
  RoomHost host;

  engine::HttpResponse List(const engine::HttpRequest& request) const;
  engine::HttpResponse Create(const engine::HttpRequest& request);
  engine::HttpResponse Match(const engine::HttpRequest& request) const;
  engine::HttpResponse Remove(const engine::HttpRequest& request);
  engine::HttpResponse Unlist(const engine::HttpRequest& request);

  /// Makes a room for those who are told of it. What clients are told; null for an invalid size.
  engine::Json OpenUnlisted(std::string region, std::string simSlug, int maxPlayers);

 private:
  struct Room {
    std::string region, simSlug, secret;
    std::vector<std::string> tags;
    engine::Json kv;
    int maxPlayers = 0;
    RoomPlace place;
    std::string createdAt;
    bool isListed = true;
  };
  using Rooms = std::map<std::uint64_t, Room>;

  const Rooms::value_type& Open(Room room);
  /// What clients are told; the secret only whoever made it.
  engine::Json Description(const Rooms::value_type& room, bool withSecret = false) const;
  std::vector<const Rooms::value_type*> Find(const std::string& region, const std::string& simSlug,
                                             const std::vector<std::string>& tags) const;

  Rooms rooms_;  // by unique id
  std::uint64_t lastId_ = 0;
};

}  // namespace zevrin::local
