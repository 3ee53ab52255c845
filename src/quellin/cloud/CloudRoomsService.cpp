/*
 * Lists, creates, matches, unlists and removes the rooms of one region through an AuthClient, and
 * keeps a RoomsCache in step with most of these calls. The public methods build a request and hand
 * it to the free coroutines, which send it and read the answer. Those take shared pointers to
 * client and cache by value, so a call under way can finish after the service is gone. Rooms that
 * come back are stamped with the session token before they reach the cache or the caller.
 */
#include "quellin/cloud/CloudRoomsService.h"

#include "engine/text/Encoding.h"
#include "engine/text/Texts.h"
#include "quellin/cloud/ReadAnswer.h"

namespace quellin::cloud {
namespace {

using Auth = std::shared_ptr<AuthClient>;

struct RoomFetchResponse {
  // Optional to tell a missing list from an empty one: no rooms is a good answer, but an answer
  // without the field is refused in Fetch().
  std::optional<std::vector<RoomData>> rooms;
};
BOOST_DESCRIBE_STRUCT(RoomFetchResponse, (), (rooms))

struct RoomMatchResponse {
  std::optional<RoomData> room;
};
BOOST_DESCRIBE_STRUCT(RoomMatchResponse, (), (room))

engine::Task<std::vector<RoomData>> Fetch(Auth auth, RoomsCache::Ptr cache, Request request) {
  // Taken before the request goes out, so that EndList() can tie the answer to the moment it was
  // asked for.
  const int list = cache->BeginList();
  const auto answer = co_await auth->SendRequest(request);
  auto response = ReadAnswer<RoomFetchResponse>(request.name, answer);
  // RefuseAnswer() must not return, as the next line reads the list.
  if (!response.rooms) RefuseAnswer(request.name, std::runtime_error("there are no rooms in it"));
  for (auto& room : *response.rooms) room.authToken = auth->GetSessionToken().text;
  cache->EndList(list, *response.rooms);
  co_return *response.rooms;
}

// Hands the outcome on to the source, exceptions included, so nothing is lost when FetchRooms()
// forgets this task.
engine::Task<> PassOn(engine::Task<std::vector<RoomData>> list,
                      engine::TaskSource<std::vector<RoomData>> to) {
  try {
    to.Succeed(co_await list);
  } catch (...) {
    to.Fail(std::current_exception());
  }
}

engine::Task<RoomData> Create(Auth auth, RoomsCache::Ptr cache, Request request) {
  const auto answer = co_await auth->SendRequest(request);
  auto room = ReadAnswer<RoomData>(request.name, answer);
  room.authToken = auth->GetSessionToken().text;
  // Reached only if the cloud agreed and the answer could be read; a failed call leaves the cache
  // as it was.
  cache->AddRoom(room);
  co_return room;
}

engine::Task<std::optional<RoomData>> Match(Auth auth, RoomsCache::Ptr cache, Request request) {
  const auto answer = co_await auth->SendRequest(request);
  // No match shows in two ways, as an answer with nothing in it or as one without a room. Both
  // give none and leave the cache alone.
  if (IsNothing(answer)) co_return std::nullopt;
  auto room = ReadAnswer<RoomMatchResponse>(request.name, answer).room;
  if (!room) co_return std::nullopt;
  room->authToken = auth->GetSessionToken().text;
  cache->AddRoom(*room);
  co_return room;
}

engine::Task<> Remove(Auth auth, RoomsCache::Ptr cache, Request request, RoomData room) {
  co_await auth->SendRequest(std::move(request));
  // A refused removal throws above, so the room stays in the cache.
  cache->RemoveRoom(room);
}

engine::Task<> Send(Auth auth, Request request) {
  co_await auth->SendRequest(std::move(request));
}

}  // namespace

// The cache is given region_ and not the parameter, which has been moved from by then. This relies
// on region_ being declared before cache_.
CloudRoomsService::CloudRoomsService(std::string region, std::shared_ptr<AuthClient> auth,
                                     std::string simulatorSlug)
    : region_(std::move(region)),
      auth_(std::move(auth)),
      simulatorSlug_(std::move(simulatorSlug)),
      cache_(std::make_shared<RoomsCache>(region_,
                                          [](const RoomData& room) { return room.uniqueId; })) {}

// The query doubles as the key for sharing a list: region eu without tags or slug gives
// ?region=eu. Tags a,b and b,a make different keys, so those two calls do not share.
engine::Task<std::vector<RoomData>> CloudRoomsService::FetchRooms(std::vector<std::string> tags) {
  auto query = "?region=" + engine::PercentEncode(region_);
  if (!tags.empty()) query += "&tags=" + engine::PercentEncode(engine::Join(tags, ","));
  if (!simulatorSlug_.empty()) query += "&sim_slug=" + engine::PercentEncode(simulatorSlug_);
  // Finished lists go first, so that only one still on its way is shared and a later call asks the
  // cloud anew.
  std::erase_if(lists_, [](const auto& list) { return list.second.IsDone(); });
  if (const auto list = lists_.find(query); list != lists_.end()) return list->second;

  const Request request{.name = "CloudRoomsService.FetchRooms",
                        .method = "GET",
                        .basePath = "/rooms",
                        .pathParams = query};
  lastFetch_ = request.Path();
  // Who hears that the list begins anew may ask for it, too, or let go of this.
  const engine::TaskSource<std::vector<RoomData>> list;
  lists_[query] = list.Get();
  // Members are copied into the arguments before Fetch() starts, and none is touched afterwards,
  // because a listener may have destroyed the service.
  PassOn(Fetch(auth_, cache_, request), list).Forget();
  return list.Get();
}

engine::Task<RoomData> CloudRoomsService::CreateRoom(const RoomCreationOptions& options) {
  engine::Json body;
  body.Set("tags", engine::ToJson(options.tags));
  body.Set("kv", engine::ToJson(options.keyValues));
  body.Set("region", region_);
  body.Set("sim_slug", simulatorSlug_);
  body.Set("sim_payload", options.simPayload);
  body.Set("max_players", options.maxClients);
  body.Set("find_or_create", options.findOrCreate);
  return Create(auth_, cache_,
                {.name = "CloudRoomsService.CreateRoom",
                 .method = "POST",
                 .basePath = "/rooms",
                 .body = engine::WriteJson(body)});
}

engine::Task<std::optional<RoomData>> CloudRoomsService::MatchRoom(std::vector<std::string> tags) {
  engine::Json body;
  body.Set("tags", engine::ToJson(tags));
  body.Set("region", region_);
  body.Set("sim_slug", simulatorSlug_);
  return Match(auth_, cache_,
               {.name = "CloudRoomsService.MatchRoom",
                .method = "POST",
                .basePath = "/rooms",
                .pathParams = "/match",
                .body = engine::WriteJson(body)});
}

// The secret is part of the path and is encoded so that a slash in it cannot split it. The
// cooldown is looked up by this whole path, so it concerns the room last removed.
engine::Task<> CloudRoomsService::RemoveRoom(const RoomData& room) {
  const Request request{
      .name = "CloudRoomsService.RemoveRoom",
      .method = "DELETE",
      .basePath = "/rooms",
      .pathParams = TextOf("/", room.uniqueId, "/", engine::PercentEncode(room.secret))};
  lastRemoval_ = request.Path();
  return Remove(auth_, cache_, request, room);
}

// Here the secret travels in the body. The cache is not told, so this call does not take the room
// out of it.
engine::Task<> CloudRoomsService::UnlistRoom(const RoomData& room) {
  engine::Json body;
  body.Set("secret", room.secret);
  return Send(auth_, {.name = "CloudRoomsService.UnlistRoom",
                      .method = "PATCH",
                      .basePath = "/rooms",
                      .pathParams = TextOf("/", room.uniqueId, "/unlist"),
                      .body = engine::WriteJson(body)});
}

}  // namespace quellin::cloud
