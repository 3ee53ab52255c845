/*
 * Drives the HTTP interface for rooms against a replication server in the same process, first
 * through the cloud service client and then with hand-written JSON posts. The fixture's Visit owns
 * the server and a simulated clock that moves only when a test moves it, while frames of the
 * TestWorld let asynchronous answers arrive. Effects are checked on the server's own room list and
 * on whether a visitor's client is connected.
 */
#include "local/replication/RoomsApi.h"

#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "engine/web/WebRequest.h"
#include "local/replication/tests/Visitor.h"
#include "quellin/cloud/ReplicationServerRoomsService.h"

namespace zevrin::local::testing {
namespace {

using ::testing::IsEmpty;

struct RoomsApiTest : ::testing::Test {
  // Keeps running short frames until the task is done, so the test can use the service's
  // asynchronous calls as if they blocked.
  template <class T>
  T Answer(engine::Task<T> task) {
    while (!task.IsDone()) world.Frames(1, 0.001);
    return task.Result();
  }

  engine::TestWorld world;
  Visit visit{0};
  // The order of these members matters: visit opens the server in its constructor, the reference
  // binds to it, and the API is built on the reference.
  ReplicationServer& server = *visit.server;
  RoomsApi api{server};
};

TEST_F(RoomsApiTest, RoomsAreMadeFoundJoinedAndRemoved) {
  quellin::RuntimeSettings settings;
  settings.localDevelopmentSecret = "secret";
  settings.schemaID = "test";
  settings.localRoomsUDPPort = server.Port();
  // Replaces the settings that the Visit constructor installed, so it has to come after the
  // fixture is built.
  quellin::RuntimeSettings::SetInstance(settings);
  quellin::cloud::ReplicationServerRoomsService rooms("127.0.0.1", api.Port());
  EXPECT_TRUE(Answer(rooms.IsOnline()));

  quellin::cloud::SelfHostedRoomCreationOptions options;
  options.SetName("Rooftop");
  options.tags = {"high", "windy"};
  const auto made = Answer(rooms.CreateRoom(options));
  Visitor& visitor = visit.Enter(made.GetRoomEndpointData().data);
  visit.Pass(0.2);
  EXPECT_TRUE(visitor.client.IsConnected());

  const auto found = Answer(rooms.FetchRooms({"windy"}));
  ASSERT_EQ(found.size(), 1);
  EXPECT_EQ(found[0].RoomName(), "Rooftop");
  EXPECT_EQ(found[0].uniqueId, made.uniqueId);
  EXPECT_EQ(found[0].connectedPlayers, 1);
  EXPECT_EQ(found[0].maxPlayers, 10);

  Answer(rooms.RemoveRoom(made));
  EXPECT_THAT(Answer(rooms.FetchRooms({"windy"})), IsEmpty());
  visit.Pass(0.1);
  EXPECT_FALSE(visitor.client.IsConnected());
}

TEST_F(RoomsApiTest, EmptyRoomsGoAndTheirNumberIsLimited) {
  const auto add = [&](const std::string& body) {
    engine::WebRequest request("POST", TextOf("http://127.0.0.1:", api.Port(), "/add"));
    request.SetBody(body, "application/json");
    request.Send();
    request.Await();
    return request.Status();
  };
  const auto before = server.Rooms().size();
  EXPECT_EQ(add(R"({"CleanupTimeout":60,"KVP":null,"Tags":null})"), 200);
  // Moving the clock does not run the server, so each check needs a Step. At 59 of 60 seconds the
  // room must still be there, at 60 it must be gone.
  visit.clock.Pass(std::chrono::seconds(59));
  server.Step();
  EXPECT_EQ(server.Rooms().size(), before + 1);
  visit.clock.Pass(std::chrono::seconds(1));
  server.Step();
  EXPECT_EQ(server.Rooms().size(), before);
  // Fills the server up to 100 rooms. Starting from one room, for example, that takes 99 posts,
  // and the next one gets 500.
  for (auto count = before; count < 100; ++count) EXPECT_EQ(add("{}"), 200);
  EXPECT_EQ(add("{}"), 500);
}

TEST_F(RoomsApiTest, AStrangerNeitherRulesARoomNorSpoilsTheList) {
  Visit afar(0);
  // Replaces the server that the constructor opened with one that does not trust this machine.
  afar.OpenServer({}, false);
  const RoomsApi open(*afar.server);
  const auto post = [&](const char* path, const std::string& body) {
    engine::WebRequest request("POST", TextOf("http://127.0.0.1:", open.Port(), path));
    request.SetBody(body, "application/json");
    request.Send();
    request.Await();
    return request;
  };
  const std::string known = quellin::RuntimeSettings::Instance().localRoomSecret;
  const auto made =
      engine::ParseJson(post("/add", R"({"UniqueID":7,"Secret":")" + known + R"("})").Body());
  const std::string secret = made["Secret"].Text();

  quellin::EndpointData room = afar.endpoint;
  room.uniqueRoomId = 7;
  // The secret from the answer comes last, because the removal that succeeds with it ends the room
  // the other two are tried on.
  for (const std::string& shown : {std::string(), known, secret}) {
    room.roomSecret = shown;
    const Visitor& simulator = afar.Enter(room, quellin::ConnectionType::Simulator);
    afar.Pass(0.2);
    EXPECT_EQ(simulator.client.IsConnected(), shown == secret);
    const auto removal =
        TextOf(R"({"RoomID":)", made["RoomID"].Text(), R"(,"Secret":")", shown, "\"}");
    EXPECT_EQ(post("/remove", removal).Status(), shown == secret ? 200 : 403);
  }

  // Each body parses as JSON but holds a value of the wrong kind in KVP or Tags.
  for (const char* unreadable :
       {R"({"KVP":{"name":[[[]]]}})", R"({"KVP":{"note":true}})", R"({"Tags":[false]})"}) {
    EXPECT_EQ(post("/add", unreadable).Status(), 422) << unreadable;
  }
  EXPECT_EQ(post("/add", R"({"CleanupTimeout":2000000000,"DisconnectTimeout":1})").Status(), 200);
  EXPECT_GT(afar.server->Rooms().at(0).settings.disconnectTimeout, std::chrono::seconds(1))
      << "nobody could stay in it";
  // The post asked for a cleanup time of 2000000000, yet the empty room has to be gone after two
  // minutes, so the server must limit what it is asked for.
  afar.clock.Pass(std::chrono::minutes(2));
  afar.server->Step();
  EXPECT_THAT(afar.server->Rooms(), IsEmpty());
}

}  // namespace
}  // namespace zevrin::local::testing
