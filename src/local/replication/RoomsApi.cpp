/*
 * Turns HTTP requests into calls on the replication server and its results into JSON. Add checks
 * the request, brings its values into the allowed ranges and opens a room; its answer holds the
 * number and secret that a later Remove can use. Each call to the server locks on its own, so a
 * room may vanish between two of them.
 */
#include "local/replication/RoomsApi.h"

#include <algorithm>
#include <stdexcept>

#include "engine/text/Hash.h"
#include "quellin/foundation/HostAuthority.h"
#include "quellin/foundation/QuellinJson.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace zevrin::local {

using engine::Json;
using quellin::HostAuthority;
using quellin::QuellinJson;

namespace {

/// The letter case of names does not count, and members that nothing here needs are passed over.
struct RoomRequest {
  // With 0, the server picks a random one.
  std::uint64_t uniqueID = 0;
  int maxClients = 10;
  std::uint32_t maxEntities = 1000;
  int frequency = 0;             // 0: the usual one
  int disconnectTimeout = 6000;  // milliseconds
  int cleanupTimeout = 60;       // seconds
  std::string projectID, secret, hostAuthority;
  Json kvp, tags;
};
// The JSON reader finds members through this description, so a new member has to be listed here
// too.
BOOST_DESCRIBE_STRUCT(RoomRequest, (),
                      (uniqueID, maxClients, maxEntities, frequency, disconnectTimeout,
                       cleanupTimeout, projectID, secret, hostAuthority, kvp, tags))

struct RemoveRequest {
  std::uint16_t roomID = 0;
  std::string secret;
};
BOOST_DESCRIBE_STRUCT(RemoveRequest, (), (roomID, secret))

constexpr std::size_t kLongestRequest = 8 << 10;
constexpr int kLongestEmpty = 120;                                  // seconds
constexpr int kShortestSilence = 2'000, kLongestSilence = 120'000;  // milliseconds
constexpr int kSlowest = 10, kFastest = 60;                         // packets a second
constexpr std::uint32_t kFewestEntities = 100;                      // of each client

/// What a maker says about a room goes to everybody who asks for the list, and all must read it.
bool IsFlat(const Json& json) {
  // Lets neither nested values nor true through. A value without items or members passes, because
  // all_of holds for nothing, so a request may leave out kvp and tags.
  const auto isPlain = [](const Json& part) {
    return !part.IsObject() && !part.IsList() && !part.As<bool>();
  };
  return std::ranges::all_of(json.Items(), isPlain) &&
         std::ranges::all_of(json.Members(), [&](auto& member) { return isPlain(member.value); });
}

/// The one that every client proposes is no secret.
std::string SecretFor(const RoomRequest& request) {
  const bool isKnown = request.secret.empty() ||
                       request.secret == quellin::RuntimeSettings::Instance().localRoomSecret;
  // A missing or commonly known secret is replaced by a new one, which the maker learns from the
  // answer to Add.
  return isKnown ? engine::NewGuidDigits() : request.secret;
}

RoomSettings SettingsFrom(const RoomRequest& request) {
  RoomSettings settings;
  // If this is empty, the server names the room after its number.
  settings.name = request.kvp["name"].Text();
  settings.projectID = request.projectID;
  if (request.kvp.IsObject()) settings.keyValues = request.kvp;
  if (request.tags.IsList()) settings.tags = request.tags;
  settings.uniqueID = request.uniqueID;
  settings.maxClients = request.maxClients;
  // Raises small wishes: 20 becomes 100.
  settings.maxEntities = std::max(request.maxEntities, kFewestEntities);
  if (request.frequency > 0) {
    // 5 becomes 10 and 100 becomes 60, so the cast to eight bits loses nothing. Without a positive
    // wish the default of RoomSettings stays.
    settings.sendFrequency =
        static_cast<std::uint8_t>(std::clamp(request.frequency, kSlowest, kFastest));
  }
  // A wish of 500 becomes 2000, so that a short pause does not count as a lost connection.
  settings.disconnectTimeout = std::chrono::milliseconds(
      std::clamp(request.disconnectTimeout, kShortestSilence, kLongestSilence));
  settings.cleanupTimeout = std::chrono::seconds(std::min(request.cleanupTimeout, kLongestEmpty));
  settings.secret = SecretFor(request);
  // Creating entities is the one host feature that can be honoured, by leaving it to simulators.
  // Any other nonempty value throws instead of being quietly ignored.
  if (request.hostAuthority == GetCommaSeparatedFeatures(HostAuthority::CreateEntities)) {
    settings.onlySimulatorsCreate = true;
  } else if (!request.hostAuthority.empty()) {
    throw std::invalid_argument("No host is asked who may join a local room");
  }
  return settings;
}

}  // namespace

RoomsApi::RoomsApi(ReplicationServer& server, std::uint16_t port, const std::string& address)
    : server_(server), http_(port, address) {
  // The handlers hold this object's address, so it must stay in place while they can be called.
  http_.Answer("GET /health", 200);
  http_.Answer("GET /get", [this](const auto&) { return List(); });
  http_.Answer("POST /add", [this](const auto& request) { return Add(request); });
  http_.Answer("POST /remove", [this](const auto& request) { return Remove(request); });
}

engine::HttpResponse RoomsApi::List() {
  Json rooms{Json::List()};
  // Goes through copies, so the server is not locked while the JSON is built. The room's secret is
  // left out, since everyone who asks gets this list.
  for (const auto& [id, settings, clientCount] : server_.Rooms()) {
    Json room;
    room.Set("UniqueID", settings.uniqueID);
    room.Set("ID", id);
    room.Set("MaxClients", settings.maxClients);
    room.Set("SchemaName", "");
    room.Set("ConnectionCount", clientCount);
    room.Set("LastCheckTime", "");
    room.Set("ProjectID", settings.projectID);
    room.Set("KVP", settings.keyValues);
    room.Set("Tags", settings.tags);
    rooms.Add(std::move(room));
  }
  Json answer;
  answer.Set("Rooms", std::move(rooms));
  return engine::WriteJson(answer);
}

engine::HttpResponse RoomsApi::Add(const engine::HttpRequest& request) {
  // Checked before parsing, so that a body of more than 8192 bytes costs no more than this
  // comparison.
  if (request.body.size() > kLongestRequest) return 422;
  const auto wanted = QuellinJson::DeserializeObject<RoomRequest>(request.body);
  if (!IsFlat(wanted.kvp) || !IsFlat(wanted.tags)) return 422;
  // Where only simulators make things, people don't see each other.
  if (!wanted.hostAuthority.empty() && !engine::HttpServer::IsFromThisMachine(request)) return 403;
  // Kept in a variable because the secret may have been made just now, and the answer has to name
  // the same one that the room gets.
  const RoomSettings settings = SettingsFrom(wanted);
  const std::uint16_t id = server_.AddRoom(settings).roomId;
  Json answer;
  answer.Set("RoomID", id);
  answer.Set("Secret", settings.secret);
  return engine::WriteJson(answer);
}

engine::HttpResponse RoomsApi::Remove(const engine::HttpRequest& request) {
  if (request.body.size() > kLongestRequest) return 422;
  const auto [id, secret] = QuellinJson::DeserializeObject<RemoveRequest>(request.body);
  // A snapshot that provides the room's settings, with the secret that MayRule compares.
  const auto rooms = server_.Rooms();
  const auto room = std::ranges::find(rooms, id, &ReplicationServer::RoomState::id);
  if (room == rooms.end()) return 404;
  if (!server_.MayRule(room->settings, secret, engine::HttpServer::IsFromThisMachine(request))) {
    return 403;
  }
  // The room may have gone since the snapshot, for instance because a Step found it abandoned.
  // RemoveRoom then returns false, and the answer is the same as for an unknown id.
  return server_.RemoveRoom(id) ? 200 : 404;
}

}  // namespace zevrin::local
