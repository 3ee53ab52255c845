#include "quellin/cloud/ReplicationServerRoomsService.h"

#include <algorithm>

#include "engine/text/Hash.h"
#include "engine/web/HostAndPort.h"
#include "engine/web/WebRequest.h"
#include "quellin/cloud/ReadAnswer.h"
#include "quellin/cloud/Request.h"

namespace quellin::cloud {
namespace {

constexpr double kPingTimeout = 10;  // seconds

// What the server takes and gives, by its own names.

struct LocalRoomCreationRequest {
  int UniqueID, MaxClients;
  std::uint32_t MaxEntities;
  int OutStatsFreq = 1, LogStatsFreq = 1;
  std::string SchemaName;
  int SchemaTimeout = 60;
  std::vector<std::string> SchemaUrls, Schemas;
  int DisconnectTimeout = 6000;
  bool DebugStreams;
  int Frequency = 0;
  float MinQueryDistance = 0.1f;
  bool WebSupport = true;
  int CleanupTimeout;
  std::string ProjectID;
  std::map<std::string, std::string> KVP;
  std::vector<std::string> Tags;
  std::string Secret, HostAuthority;
};
BOOST_DESCRIBE_STRUCT(LocalRoomCreationRequest, (),
                      (UniqueID, MaxClients, MaxEntities, OutStatsFreq, LogStatsFreq, SchemaName,
                       SchemaTimeout, SchemaUrls, Schemas, DisconnectTimeout, DebugStreams,
                       Frequency, MinQueryDistance, WebSupport, CleanupTimeout, ProjectID, KVP,
                       Tags, Secret, HostAuthority))

struct LocalRoomData {
  std::uint16_t RoomID = 0;
  std::string Secret;
};
BOOST_DESCRIBE_STRUCT(LocalRoomData, (), (RoomID, Secret))

struct LocalRoomsListItem {
  std::uint64_t UniqueID = 0;
  std::uint16_t ID = 0;
  int MaxClients = 0, ConnectionCount = 0;
  std::map<std::string, std::string> KVP;
  std::vector<std::string> Tags;
};
BOOST_DESCRIBE_STRUCT(LocalRoomsListItem, (),
                      (UniqueID, ID, MaxClients, ConnectionCount, KVP, Tags))

struct LocalRoomsResponse {
  std::optional<std::vector<LocalRoomsListItem>> Rooms;
};
BOOST_DESCRIBE_STRUCT(LocalRoomsResponse, (), (Rooms))

bool HasAll(const std::vector<std::string>& tags, const std::vector<std::string>& wanted) {
  return std::ranges::all_of(
      wanted, [&](const std::string& tag) { return std::ranges::find(tags, tag) != tags.end(); });
}

engine::Task<std::vector<RoomData>> Listed(engine::Task<std::string> answer, RoomsCache::Ptr cache,
                                           RoomHostData host, std::vector<std::string> tags) {
  const int list = cache->BeginList();
  const auto text = co_await answer;
  const auto response = ReadAnswer<LocalRoomsResponse>("FetchRooms", text);
  if (!response.Rooms) RefuseAnswer("FetchRooms", std::runtime_error("there are no rooms in it"));
  std::vector<RoomData> rooms;
  for (const auto& item : *response.Rooms) {
    if (!HasAll(item.Tags, tags)) continue;
    RoomData room;
    room.id = item.ID;
    room.uniqueId = item.UniqueID;
    room.host = host;
    room.maxPlayers = item.MaxClients;
    room.connectedPlayers = item.ConnectionCount;
    room.kv = item.KVP;
    room.tags = item.Tags;
    rooms.push_back(room);
  }
  cache->EndList(list, rooms);
  co_return rooms;
}

engine::Task<RoomData> Created(engine::Task<std::string> answer, RoomsCache::Ptr cache,
                               RoomData room) {
  const auto text = co_await answer;
  const auto created = ReadAnswer<LocalRoomData>("CreateRoom", text);
  room.id = created.RoomID;
  room.secret = created.Secret;
  cache->AddRoom(room);
  co_return room;
}

engine::Task<> Removed(engine::Task<std::string> answer, RoomsCache::Ptr cache, RoomData room) {
  co_await answer;
  cache->RemoveRoom(room);
}

engine::Task<RoomData> FindOrCreate(ReplicationServerRoomsService service,
                                    SelfHostedRoomCreationOptions options) {
  const auto rooms = co_await service.FetchRooms(options.tags);
  if (!rooms.empty()) co_return rooms.front();
  options.findOrCreate = false;
  co_return co_await service.CreateRoom(options);
}

}  // namespace

SelfHostedRoomCreationOptions::SelfHostedRoomCreationOptions()
    : uniqueId(1 + static_cast<int>(engine::SecureRandom(2147483646))) {
  const auto& settings = RuntimeSettings::Instance();
  secret = settings.localRoomSecret;
  useDebugStreams = settings.useDebugStreams;
}

ReplicationServerRoomsService::ReplicationServerRoomsService(std::string ip, int apiPort,
                                                             const RuntimeSettings& settings)
    : settings_(settings),
      ip_(ip.empty() ? settings.localHost : std::move(ip)),
      apiPort_(apiPort ? apiPort : settings.apiPort),
      endpoint_("http://" + engine::HostAndPort(ip_, apiPort_)),
      cache_(std::make_shared<RoomsCache>(
          endpoint_, [](const RoomData& room) -> std::uint64_t { return room.id; })) {}

engine::Task<bool> ReplicationServerRoomsService::IsOnline() const {
  return PingHttpServer(ip_, apiPort_);
}

engine::Task<std::vector<RoomData>> ReplicationServerRoomsService::FetchRooms(
    std::vector<std::string> tags) {
  return Listed(Request::ExecuteCustom(settings_, endpoint_, "/get", "GET"), cache_, Host(),
                std::move(tags));
}

engine::Task<RoomData> ReplicationServerRoomsService::CreateRoom(
    const RoomCreationOptions& options) {
  SelfHostedRoomCreationOptions wish;
  if (const auto* complete = dynamic_cast<const SelfHostedRoomCreationOptions*>(&options)) {
    wish = *complete;
  } else {
    wish.maxClients = options.maxClients;
    wish.keyValues = options.keyValues;
    wish.tags = options.tags;
  }
  if (wish.findOrCreate) return FindOrCreate(*this, wish);

  const LocalRoomCreationRequest request{
      .UniqueID = wish.uniqueId,
      .MaxClients = wish.maxClients,
      .MaxEntities = wish.maxEntities,
      .Schemas = wish.schemas,
      .DebugStreams = wish.useDebugStreams,
      .CleanupTimeout = wish.cleanupTimeout,
      .ProjectID = wish.projectId,
      .KVP = wish.keyValues,
      .Tags = wish.tags,
      .Secret = wish.secret,
      .HostAuthority = GetCommaSeparatedFeatures(wish.hostAuthority)};
  RoomData room;
  room.uniqueId = static_cast<std::uint64_t>(wish.uniqueId);
  room.host = Host();
  room.maxPlayers = wish.maxClients;
  room.kv = wish.keyValues;
  room.tags = wish.tags;
  return Created(Request::ExecuteCustom(settings_, endpoint_, "/add", "POST",
                                        QuellinJson::SerializeObject(request)),
                 cache_, std::move(room));
}

engine::Task<> ReplicationServerRoomsService::RemoveRoom(const RoomData& room) {
  engine::Json request;
  request.Set("RoomID", room.id);
  return Removed(
      Request::ExecuteCustom(settings_, endpoint_, "/remove", "POST", engine::WriteJson(request)),
      cache_, room);
}

RoomHostData ReplicationServerRoomsService::Host() const {
  return {ip_, settings_.localRoomsUDPPort, std::string(EndpointData::LocalRegion), ""};
}

engine::Task<bool> PingHttpServer(std::string host, int port) {
  engine::WebRequest request("GET", "http://" + engine::HostAndPort(host, port) + "/health");
  request.SetTimeout(kPingTimeout);
  request.Send();
  co_await request.Completion();
  co_return request.Status() == 200;
}

}  // namespace quellin::cloud
