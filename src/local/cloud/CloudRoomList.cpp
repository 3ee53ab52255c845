/*
 * Keeps rooms in a map by unique id and answers requests about them as JSON. List, Match and
 * Create's find_or_create search through Find, while new rooms, listed or not, come from Open,
 * which draws the secret and number and asks the host for a place. Remove and Unlist want that
 * secret back before they change anything. The host's functions have to be set before the first
 * room opens, as a place is asked for only then.
 */
#include "local/cloud/CloudRoomList.h"

#include <algorithm>

#include "engine/json/JsonForm.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Hash.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "local/cloud/CloudAccounts.h"

namespace zevrin::local {
namespace {

using engine::HttpRequest;
using engine::HttpResponse;
using engine::Json;

HttpResponse RoomsAnswer(const char* name, Json json) {
  Json answer;
  answer.Set(name, std::move(json));
  return engine::WriteJson(answer);
}

std::vector<std::string> Texts(const Json& json) {
  return engine::FromJson<std::vector<std::string>>(json);
}

bool IsValidSize(int maxPlayers) {
  return maxPlayers >= 1 && maxPlayers <= 100;
}

// Text that isn't a number becomes 0. Open counts from 1, so no room has that id and the caller
// ends at its 404.
std::uint64_t IdIn(const HttpRequest& request) {
  return engine::ParseNumber<std::uint64_t>(request.wildcards[0]).value_or(0);
}

}  // namespace

Json CloudRoomList::Description(const Rooms::value_type& entry, bool withSecret) const {
  const auto& [uniqueId, room] = entry;
  Json server, description;
  server.Set("ip", room.place.ip);
  server.Set("port", room.place.port);
  server.Set("region", room.region);
  server.Set("rs_version", "");
  description.Set("room_id", room.place.roomId);
  description.Set("unique_id", uniqueId);
  description.Set("host", server);
  description.Set("max_players", room.maxPlayers);
  // Asked of the host for each description, so the number is never kept here; without that
  // function it is 0.
  description.Set("connected_players", host.countPlayers ? host.countPlayers(room.place) : 0);
  description.Set("kv", room.kv);
  description.Set("tags", engine::ToJson(room.tags));
  description.Set("sim_slug", room.simSlug);
  description.Set("secret", withSecret ? room.secret : "");
  description.Set("created_at", room.createdAt);
  return description;
}

// The pointers lead into the map and hold until their room is erased. They come in the order of
// unique ids, so the front one is the oldest that fits.
std::vector<const CloudRoomList::Rooms::value_type*> CloudRoomList::Find(
    const std::string& region, const std::string& simSlug,
    const std::vector<std::string>& tags) const {
  std::vector<const Rooms::value_type*> found;
  for (const auto& entry : rooms_) {
    const auto& room = entry.second;
    // The room may have more tags than wanted: "a" fits a room with "a" and "b", but "a" and "c"
    // don't. No wanted tags fit any room.
    const bool fits = std::ranges::all_of(tags, [&](const std::string& tag) {
      return std::ranges::find(room.tags, tag) != room.tags.end();
    });
    if (fits && room.isListed && room.region == region && room.simSlug == simSlug) {
      found.push_back(&entry);
    }
  }
  return found;
}

HttpResponse CloudRoomList::List(const HttpRequest& request) const {
  const auto query = request.Query();
  const auto tags = query.Get("tags");
  Json rooms{Json::List()};
  for (const auto* room :
       Find(query.Get("region"), query.Get("sim_slug"),
            tags.empty() ? std::vector<std::string>() : engine::Split(tags, ","))) {
    rooms.Add(Description(*room));
  }
  return RoomsAnswer("rooms", std::move(rooms));
}

HttpResponse CloudRoomList::Match(const HttpRequest& request) const {
  const auto body = engine::ParseJson(request.body);
  const auto found = Find(body["region"].Text(), body["sim_slug"].Text(), Texts(body["tags"]));
  // Finding nothing is no error here: the answer then has a null room.
  return RoomsAnswer("room", found.empty() ? Json() : Description(*found.front()));
}

HttpResponse CloudRoomList::Create(const HttpRequest& request) {
  const auto body = engine::ParseJson(request.body);
  Room room;
  room.region = body["region"].Text();
  room.simSlug = body["sim_slug"].Text();
  room.tags = Texts(body["tags"]);
  room.kv = engine::ToJson(engine::FromJson<std::map<std::string, std::string>>(body["kv"]));
  room.maxPlayers = engine::FromJson<int>(body["max_players"]);
  // Comes before the search, so a size such as 0 or 101 is refused even if a fitting room is
  // already there.
  if (!IsValidSize(room.maxPlayers)) return CloudError(400, "ERR_ROOMS_INVALID_MAX_PLAYERS");
  if (engine::FromJson<bool>(body["find_or_create"])) {
    // A room found this way keeps its own size and kv; those of the request count only for a new
    // one.
    const auto found = Find(room.region, room.simSlug, room.tags);
    if (!found.empty()) return engine::WriteJson(Description(*found.front(), true));
  }
  return engine::WriteJson(Description(Open(std::move(room)), true));
}

Json CloudRoomList::OpenUnlisted(std::string region, std::string simSlug, int maxPlayers) {
  if (!IsValidSize(maxPlayers)) return {};
  return Description(Open({.region = std::move(region),
                           .simSlug = std::move(simSlug),
                           .maxPlayers = maxPlayers,
                           .isListed = false}));
}

// The returned reference stays good until the room is erased, as a map doesn't move its entries.
const CloudRoomList::Rooms::value_type& CloudRoomList::Open(Room room) {
  room.secret = engine::NewGuidDigits();
  room.createdAt = engine::ToRoundTripText(engine::DateTime(std::chrono::system_clock::now()));
  // Counted up before use, so the first room gets 1 and the number of a removed room doesn't come
  // back.
  const auto uniqueId = ++lastId_;
  // The wish carries the secret and id, so both must exist by now. Without a host the place keeps
  // its defaults, port 0 among them.
  if (host.open) room.place = host.open({uniqueId, room.secret, room.maxPlayers});
  return *rooms_.emplace(uniqueId, std::move(room)).first;
}

HttpResponse CloudRoomList::Remove(const HttpRequest& request) {
  const auto found = rooms_.find(IdIn(request));
  if (found == rooms_.end()) return CloudError(404, "ERR_ROOMS_NOT_FOUND");
  if (found->second.secret != request.wildcards[1])
    return CloudError(403, "ERR_ROOMS_INVALID_SECRET");
  // Must come before the erasing, which destroys the place that the host is given.
  if (host.close) host.close(found->second.place);
  rooms_.erase(found);
  return "{}";
}

HttpResponse CloudRoomList::Unlist(const HttpRequest& request) {
  const auto found = rooms_.find(IdIn(request));
  if (found == rooms_.end()) return CloudError(404, "ERR_ROOMS_NOT_FOUND");
  if (found->second.secret != engine::ParseJson(request.body)["secret"].Text()) {
    return CloudError(403, "ERR_ROOMS_INVALID_SECRET");
  }
  // The room stays open and can still be removed by id and secret; only Find passes over it from
  // now on.
  found->second.isListed = false;
  return "{}";
}

}  // namespace zevrin::local
