/*
 * Checks the services for rooms, regions and worlds of the cloud, and the one that talks to a
 * replication server nearby. CloudRoomsTest logs in as a guest and then works with rooms that the
 * local cloud hosts, or with prepared answers where an answer has to be odd or to fail.
 * LocalRoomsTest sets up a small HTTP server that notes each request and returns whatever text the
 * test has put into its answer. Both follow a room from its creation through lists and cache to
 * its removal.
 */
#include <gmock/gmock.h>

#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/ReadAnswer.h"
#include "quellin/cloud/ReplicationServerRoomsService.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/tests/CloudWorld.h"

namespace quellin::cloud {
namespace {

using engine::HttpRequest;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

// Keeps the order of the rooms, on which the expectations with ElementsAre depend.
std::vector<std::string> Names(const std::vector<RoomData>& rooms) {
  std::vector<std::string> names;
  for (const auto& room : rooms) names.push_back(room.RoomName());
  return names;
}

RoomCreationOptions Named(std::string name, std::vector<std::string> tags = {}) {
  RoomCreationOptions options;
  options.SetName(std::move(name));
  options.tags = std::move(tags);
  return options;
}

struct CloudRoomsTest : testing::Test {
  CloudRoomsTest() {
    world.cloud.HostRooms({.open = [](const zevrin::local::RoomWish& wish) {
      // The room id differs from the unique id on purpose: the first room has unique id 1 and room
      // id 11, so mixing them up is noticed.
      return zevrin::local::RoomPlace{"10.0.0.5", 7000, std::uint16_t(wish.uniqueId + 10)};
    }});
    // Tests repeat the same calls without a pause, which the throttle would otherwise refuse. It
    // has to be off before the first request, the login.
    services->Auth().GetRequestFactory().throttle.requestInterval = 0;
    EXPECT_TRUE(world.Ended(services->Auth().LoginAsGuest()).Result().HasSucceeded());
  }

  CloudWorld world;
  const CloudService::Ptr services = CloudService::ForClient();
  // Taken from services, and so declared after it: members are initialized from top to bottom.
  const std::shared_ptr<CloudRoomsService> rooms = services->GetRoomServiceForRegion("eu");
};

TEST_F(CloudRoomsTest, RoomsOfARegionAreMadeListedAndRemoved) {
  const auto lobby = world.Ended(rooms->CreateRoom(Named("Lobby", {"a", "b"}))).Result();
  const auto cellar = world.Ended(rooms->CreateRoom(Named("Cellar", {"b"}))).Result();
  const auto list = [&](std::vector<std::string> tags) {
    return Names(world.Ended(rooms->FetchRooms(tags)).Result());
  };
  EXPECT_THAT(list({}), ElementsAre("Lobby", "Cellar"));
  // A room must have all the tags asked for, in whatever order. Lobby has a and b, while Cellar
  // has only b and is left out.
  EXPECT_THAT(list({"b", "a"}), ElementsAre("Lobby"));
  const auto elsewhere = services->GetRoomServiceForRegion("us");
  EXPECT_THAT(world.Ended(elsewhere->FetchRooms()).Result(), IsEmpty());
  EXPECT_EQ(world.Ended(rooms->MatchRoom({"a"})).Result()->uniqueId, lobby.uniqueId);
  // No match is not a failure: the task succeeds with an empty result.
  EXPECT_FALSE(world.Ended(rooms->MatchRoom({"c"})).Result());

  // An unlisted room is only hidden from the lists, whereas RemoveRoom() takes it away; removing
  // it once more then fails.
  world.Ended(rooms->UnlistRoom(lobby)).Result();
  EXPECT_THAT(list({}), ElementsAre("Cellar"));
  world.Ended(rooms->RemoveRoom(cellar)).Result();
  EXPECT_THAT(list({}), IsEmpty());
  EXPECT_THROW(world.Ended(rooms->RemoveRoom(cellar)).Result(), RequestException);
  // The secret came with the answer that created the room, and must not turn up in a logged line.
  EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr(cellar.secret))));

  // Sent past the room service, in order to store a value that is not text under "kv". One such
  // room must not make the whole list unreadable for everybody.
  const std::string odd = R"({"region":"eu","max_players":2,"kv":{"name":"Odd","note":true}})";
  world.Ended(services->Auth().SendRequest({.method = "POST", .basePath = "/rooms", .body = odd}))
      .Result();
  EXPECT_THAT(list({}), ElementsAre("Odd")) << "whatever somebody notes, all can read the list";
}

TEST_F(CloudRoomsTest, KeepsTheRoomsThatItHasLearnedOf) {
  std::vector<std::string> told;
  rooms->Cache().OnRoomsUpdated.Add(
      [&](auto& region, auto& all) { told.push_back(TextOf(region, ":", Names(all))); });
  const auto lobby = world.Ended(rooms->CreateRoom(Named("Lobby", {"a"}))).Result();
  world.Ended(rooms->CreateRoom(Named("Cellar", {"b"}))).Result();
  world.Ended(rooms->FetchRooms({"b"})).Result();
  world.Ended(rooms->MatchRoom({"a"})).Result();
  world.Ended(rooms->MatchRoom({"a"})).Result();
  world.Ended(rooms->RemoveRoom(lobby)).Result();
  // Each creation adds a room. The fetch tells twice, first the emptied list and then Cellar
  // alone. The first match adds Lobby; the second finds it there and tells the same list again,
  // without a duplicate. The removal leaves Cellar: seven messages in all.
  EXPECT_THAT(told, ElementsAre("eu:Lobby", "eu:Lobby, Cellar", "eu:", "eu:Cellar",
                                "eu:Cellar, Lobby", "eu:Cellar, Lobby", "eu:Cellar"));
  // The cache is emptied when a fetch begins, so one that fails leaves it empty instead of
  // bringing back the old rooms.
  world.cloud.Answer("GET /rooms", [](auto&) { return 500; });
  EXPECT_TRUE(world.Ended(rooms->FetchRooms()).Failure());
  EXPECT_THAT(rooms->CachedRooms(), IsEmpty());
}

TEST_F(CloudRoomsTest, TellsHowLongToWaitBeforeACallIsRepeated) {
  // So long an interval that more than 90'000 of it is left at the end, however slowly the five
  // calls run. No call is repeated, so none is refused.
  services->Auth().GetRequestFactory().throttle.requestInterval = 100'000;
  const auto cooldowns = [&] {
    return std::vector{rooms->GetCreateRoomCooldown(), rooms->GetFetchRoomsCooldown(),
                       rooms->GetRemoveRoomCooldown(), services->Worlds().GetFetchWorldsCooldown(),
                       services->Regions().GetFetchRegionsCooldown()};
  };
  EXPECT_THAT(cooldowns(), Each(0));
  const auto room = world.Ended(rooms->CreateRoom(Named("Lobby"))).Result();
  world.Ended(rooms->FetchRooms({"a"})).Result();
  world.Ended(rooms->RemoveRoom(room)).Result();
  world.Ended(services->Worlds().FetchWorlds("eu")).Result();
  world.Ended(services->Regions().FetchRegions()).Result();
  EXPECT_THAT(cooldowns(), Each(testing::Gt(90'000)));
}

TEST_F(CloudRoomsTest, ACreatedRoomCanBeConnectedTo) {
  const auto room = world.Ended(rooms->CreateRoom(Named("Lobby"))).Result();
  const auto [endpoint, problem] = room.GetRoomEndpointData();
  EXPECT_EQ(problem, "");
  EXPECT_EQ(endpoint.host, "10.0.0.5");
  EXPECT_EQ(endpoint.port, 7000);
  // Unique id 1 plus the 10 that the fixture adds.
  EXPECT_EQ(endpoint.roomId, 11);
  EXPECT_EQ(endpoint.uniqueRoomId, 1u);
  EXPECT_EQ(endpoint.roomSecret, room.secret);
  EXPECT_EQ(endpoint.authToken, services->Auth().GetSessionToken().text);
  EXPECT_EQ(endpoint.schemaId, world.settings.schemaID);

  // A copy to spoil field by field. Without a token the endpoint has a problem, unless the region
  // is "local", which needs none.
  auto unknown = room;
  unknown.authToken.clear();
  EXPECT_THAT(unknown.GetRoomEndpointData().problem, HasSubstr("'authToken'"));
  unknown.host.region = "local";
  EXPECT_EQ(unknown.GetRoomEndpointData().problem, "");
  // For a local room the port comes from the settings and not from the host. Even so, a host port
  // of 0 is reported as a problem below.
  EXPECT_EQ(unknown.GetRoomEndpointData().data.port, world.settings.localRoomsUDPPort);
  unknown.host.port = 0;
  EXPECT_THAT(unknown.GetRoomEndpointData().problem, HasSubstr("'port'"));
}

TEST_F(CloudRoomsTest, WhoAsksForTheSameListMeanwhileSharesIt) {
  std::atomic<int> asked = 0;
  world.cloud.Answer("GET /rooms", [&](const HttpRequest&) {
    ++asked;
    return R"({"rooms": []})";
  });
  // All three start before any has ended. The two for tag a share one request and the one for b
  // has its own, which makes two.
  const auto first = rooms->FetchRooms({"a"}), second = rooms->FetchRooms({"a"}),
             other = rooms->FetchRooms({"b"});
  world.Ended(first).Result();
  world.Ended(second).Result();
  world.Ended(other).Result();
  EXPECT_EQ(asked, 2);
  // Sharing ends with the request: once the first list has arrived, the same question is put to
  // the cloud again, and the count becomes 3.
  world.Ended(rooms->FetchRooms({"a"})).Result();
  EXPECT_EQ(asked, 3);
}

TEST_F(CloudRoomsTest, OfTwoListsTheLaterOneStands) {
  world.cloud.Answer("GET /rooms", [](const engine::HttpRequest& request) {
    // Gives each list a room of its own, 1 for quiz and 2 for race, so that the cache shows whose
    // answer it holds.
    const bool isQuiz = request.Query().Get("tags") == "quiz";
    return TextOf(R"({"rooms": [{"unique_id": )", isQuiz ? 1 : 2, "}]}");
  });
  const auto quiz = rooms->FetchRooms({"quiz"}), race = rooms->FetchRooms({"race"});
  // Each caller still receives his own list. Only the cache has to decide, and it keeps the one
  // that was asked for last.
  EXPECT_EQ(world.Ended(quiz).Result().size(), 1u);
  EXPECT_EQ(world.Ended(race).Result().size(), 1u);
  ASSERT_EQ(rooms->Cache().CachedRooms().size(), 1u);
  EXPECT_EQ(rooms->Cache().CachedRooms()[0].uniqueId, 2u);
}

TEST_F(CloudRoomsTest, WhoHearsThatAListBeginsMayLetGoOfTheService) {
  auto own = std::make_shared<CloudRoomsService>("eu", services->Auth().shared_from_this(), "");
  // Drops the last pointer that the test holds while the service is still in the middle of
  // FetchRooms(). The task must nevertheless run to its end.
  own->Cache().OnRoomsUpdated.Add([&](auto&, auto&) { own.reset(); });
  world.Ended(own->FetchRooms()).Result();
  EXPECT_FALSE(own);
}

TEST_F(CloudRoomsTest, AnUnreadableAnswerFailsAndIsNotShown) {
  // An object without rooms, JSON that is cut off, and rooms of the wrong type. Each must fail as
  // unreadable, and the log must not quote the content.
  for (const auto* answer : {"{}", "[\"secret\"", R"({"rooms": "secret"})"}) {
    world.cloud.Answer("GET /rooms", [answer](auto&) { return answer; });
    EXPECT_THROW(world.Ended(rooms->FetchRooms()).Result(), ResponseDeserializationException);
  }
  EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("secret"))));
}

TEST_F(CloudRoomsTest, ListsRegionsWithTheirPingServers) {
  world.cloud.Answer("GET /regions", [](auto&) {
    return R"({"regions": ["eu", "us"], "ping_servers": [
        {"Region": "US", "ip": "1.1.1.1", "port": 1}, {"region": "us", "ip": "2.2.2.2", "port": 2}]})";
  });
  // Before the first fetch there is no value at all, which differs from an empty list of regions.
  EXPECT_FALSE(services->Regions().Regions());
  const auto regions = world.Ended(services->Regions().FetchRegions()).Result();
  ASSERT_EQ(regions.size(), 2u);
  // A region without a ping server is listed all the same. For us the second entry counts, the one
  // spelled exactly like the region.
  EXPECT_FALSE(regions[0].pingServer);
  EXPECT_EQ(regions[1].pingServer->ip, "2.2.2.2");

  world.cloud.Answer("GET /regions", [](auto&) { return 500; });
  EXPECT_TRUE(world.Ended(services->Regions().FetchRegions()).Failure());
  EXPECT_EQ(services->Regions().Regions().value().size(), 2u) << "the last ones stay";
}

TEST(PingServer, SaysWhyItCannotBePinged) {
  // The order of the checks shows in the cases: an empty address is reported before port 0, and
  // port 0 before an address that cannot be read. "::1" is a valid address, but not of IPv4.
  const std::pair<PingServer, std::string> cases[] = {
      {{"eu", "1.2.3.4", 1}, ""},
      {{"eu", "", 0}, "Empty ip address"},
      {{"eu", "?", 0}, "Invalid port: 0"},
      {{"eu", "1.2.3.400", 1}, "Invalid ip address: 1.2.3.400"},
      {{"eu", "::1", 1}, "Non IPv4 address: ::1"},
  };
  for (const auto& [server, problem] : cases) {
    // The first part of the result is true exactly when there is no problem to tell.
    EXPECT_EQ(server.Validate(), std::pair(problem.empty(), problem));
  }
}

TEST_F(CloudRoomsTest, ListsWorlds) {
  // The id is the largest number of 64 bits without a sign. It would be changed on a way through a
  // signed or a floating-point number.
  world.cloud.SetWorlds(engine::ParseJson(
      R"([{"id": 18446744073709551615, "name": "Sea", "host": {"ip": "10.0.0.6", "udp_port": 9,
          "sig_url": "sig", "sig_port": 7, "web_port": 8, "region": "eu"}}])"));
  EXPECT_TRUE(services->Worlds().IsLoggedIn());
  // The space in the region checks that a name which cannot stand in an address as it is does no
  // harm to the request.
  const auto worlds = world.Ended(services->Worlds().FetchWorlds("e u")).Result();
  ASSERT_EQ(worlds.size(), 1u);
  EXPECT_EQ(worlds[0].worldId, 18446744073709551615u);
  EXPECT_EQ(worlds[0].GetWorldEndpoint().problem, "");
  EXPECT_EQ(worlds[0].GetWorldEndpoint().data.port, 9);
  EXPECT_EQ(worlds[0].host.ToString(),
            "Ip: 10.0.0.6,UDPPort: 9,SigURL: sig,SigPort: 7,WebPort: 8Region: eu");
  // No body, null, and null between white space all mean that there are no worlds; none of them
  // counts as unreadable.
  for (const auto* none : {"", "null", " null\n"}) {
    world.cloud.Answer("GET /worlds", [none](auto&) { return none; });
    EXPECT_THAT(world.Ended(services->Worlds().FetchWorlds()).Result(), IsEmpty());
  }

  // A local world needs no answer from the cloud: the host is given here and the port is taken
  // from the settings.
  const auto local = WorldData::GetLocalWorld("127.0.0.1").GetWorldEndpoint();
  EXPECT_EQ(local.problem, "");
  EXPECT_EQ(local.data.port, world.settings.localWorldUDPPort);
}

/// A replication server nearby, with the interface for its rooms.
struct LocalRoomsTest : testing::Test {
  LocalRoomsTest() {
    server.Answer("/**", [this](const HttpRequest& request) {
      // Noted before the authorization is checked, so a request that gets 401 can be seen in asked
      // as well.
      asked.push_back(TextOf(request.method, " ", request.address, " ", request.body));
      if (request.headers.Get("Authorization") != "Bearer sandbox-tokenplay")
        return engine::HttpResponse(401);
      return engine::HttpResponse(answer);
    });
  }

  CloudWorld world;
  // This and answer are used by the server's handler. Declared before the server, they are
  // destroyed after it.
  std::vector<std::string> asked;
  std::string answer;
  engine::HttpServer server;
  // Needs the server's port, and so has to come after the server.
  ReplicationServerRoomsService rooms{"127.0.0.1", server.Port()};
};

TEST_F(LocalRoomsTest, RoomsAreMadeListedAndRemoved) {
  answer = R"({"RoomID": 7, "Secret": "hush"})";
  SelfHostedRoomCreationOptions options;
  // One more than 16 bits can hold: cut to 16 bits it would become 1, and the body below would
  // show it.
  options.uniqueId = 65537;
  options.SetName("Attic");
  const auto room = world.Ended(rooms.CreateRoom(options)).Result();
  EXPECT_THAT(Names(rooms.CachedRooms()), ElementsAre(options.Name()));
  EXPECT_EQ(room.id, 7);
  EXPECT_EQ(room.secret, "hush");
  EXPECT_EQ(room.GetRoomEndpointData().problem, "") << "without a login";
  // Compared as text, so the order of the fields and each default count too. A new option or a
  // changed default has to be entered here.
  EXPECT_EQ(asked.back(),
            R"(POST /add {"UniqueID":65537,"MaxClients":10,"MaxEntities":1000,"OutStatsFreq":1,)"
            R"("LogStatsFreq":1,"SchemaName":"","SchemaTimeout":60,"SchemaUrls":[],"Schemas":[],)"
            R"("DisconnectTimeout":6000,"DebugStreams":false,"Frequency":0,"MinQueryDistance":0.1,)"
            R"("WebSupport":true,"CleanupTimeout":60,"ProjectID":"local","KVP":{"name":"Attic"},)"
            R"("Tags":[],"Secret":"roomCodex","HostAuthority":""})");

  // The server returns this same text to every request from here on, whatever it asks for.
  answer = R"({"Rooms": [
      {"UniqueID": 65537, "ID": 7, "MaxClients": 10, "KVP": {"name": "Attic"}, "Tags": ["a", "b"]},
      {"UniqueID": 2, "ID": 8, "MaxClients": 10, "KVP": {"name": "Shed"}, "Tags": ["b"]}]})";
  EXPECT_THAT(Names(world.Ended(rooms.FetchRooms()).Result()), ElementsAre("Attic", "Shed"));
  // The answer still holds both rooms, so it is the service itself that picks those with the tag.
  EXPECT_THAT(Names(world.Ended(rooms.FetchRooms({"a"})).Result()), ElementsAre("Attic"));
  options.findOrCreate = true;
  // The answer is still the list and has no "RoomID", so 7 can only come from the entry with the
  // unique id 65537.
  EXPECT_EQ(world.Ended(rooms.CreateRoom(options)).Result().id, 7) << "the one that is there";

  world.Ended(rooms.RemoveRoom(room)).Result();
  // The server is told the id 7 that it gave itself, not the unique id. Afterwards only Shed is
  // left in the cache.
  EXPECT_EQ(asked.back(), R"(POST /remove {"RoomID":7})");
  EXPECT_THAT(Names(rooms.CachedRooms()), ElementsAre("Shed"));
}

TEST_F(LocalRoomsTest, TellsWhetherTheServerAnswers) {
  server.Answer("GET /health", 200);
  EXPECT_TRUE(world.Ended(rooms.IsOnline()).Result());
  server.Answer("GET /health", 503);
  EXPECT_FALSE(world.Ended(rooms.IsOnline()).Result());
  // Where no server answers the result is false; the task does not fail, so a caller needs no
  // exception handling for it.
  EXPECT_FALSE(world.Ended(PingHttpServer("127.0.0.1", 1)).Result());
}

}  // namespace
}  // namespace quellin::cloud
