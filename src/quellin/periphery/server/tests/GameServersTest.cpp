/*
 * Checks GameServersService against a scripted cloud, comparing the exact method, address and body
 * of its requests. The fixture logs in as a guest; Answer() then sets one reply for all addresses
 * of game servers and records what was asked, and Asked() runs a task to its end and returns that
 * record. Tests therefore call Answer() before the request it is meant for, and the reply holds
 * until the next Answer().
 */
#include <gmock/gmock.h>

#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/ReadAnswer.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/tests/CloudWorld.h"
#include "quellin/periphery/server/GameServersService.h"

namespace quellin::periphery::server {
namespace {

using testing::Each;
using testing::HasSubstr;
using testing::Not;

struct GameServersTest : testing::Test {
  GameServersTest() {
    // Without this the throttle would space out the requests that the tests send in quick
    // succession.
    services->Auth().GetRequestFactory().throttle.requestInterval = 0;
    world.Ended(services->Auth().LoginAsGuest()).Result();
  }

  void Answer(engine::HttpResponse response) {
    const auto token = services->Auth().GetSessionToken().text;
    world.cloud.Answer("/gameservers**", [=, this](const engine::HttpRequest& request) {
      EXPECT_EQ(request.headers.Get(cloud::SessionTokenHeader), token);
      asked = request.method + " " + request.address + " " + request.body;
      return response;
    });
  }
  /// What the cloud was asked for a task.
  template <class T>
  std::string Asked(engine::Task<T> task) {
    // Result() throws what the task failed with, which is how the tests see exceptions through
    // Asked().
    world.Ended(task).Result();
    return asked;
  }

  // Declared before the world, and so destroyed after it, because the handler given to the cloud
  // writes to it.
  std::string asked;
  cloud::CloudWorld world;
  const cloud::CloudService::Ptr services = cloud::CloudService::ForClient();
  GameServersService& servers = services->Get<GameServersService>();  // before the login
};

TEST_F(GameServersTest, KeepsTheSecretOfAServerUntilThatIsDeleted) {
  // The largest 64-bit number, 18446744073709551615. It would lose digits as a double and does not
  // fit a signed integer, so it shows that IDs pass through JSON and paths unharmed.
  constexpr auto id = ~std::uint64_t();
  const std::string path = "/gameservers/18446744073709551615";
  Answer(R"({"id": 18446744073709551615, "secret": "first"})");
  EXPECT_EQ(Asked(servers.DeployAsync({.maxPlayers = 8, .region = "eu"})),
            R"(POST /gameservers {"kv":null,"max_players":8,"region":"eu","size":null,)"
            R"("slug":null,"tag":null})");
  Answer(R"({"id": 18446744073709551615, "secret": "second"})");
  // The same ID a second time is refused. The new secret must not show up in the log, and the
  // suspension below still sends "first".
  EXPECT_THROW(Asked(servers.DeployAsync({})), cloud::ResponseDeserializationException);
  EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("second"))));
  EXPECT_EQ(Asked(servers.SuspendAsync(id)),
            "POST " + path + R"(/status {"suspended":true,"secret":"first"})");

  // The failed deletion must not drop the secret: the next one still sends it. Only after that
  // succeeds does resuming send null.
  Answer(503);
  EXPECT_THROW(Asked(servers.DeleteAsync(id)), cloud::RequestException);
  Answer("");
  EXPECT_EQ(Asked(servers.DeleteAsync(id)), "DELETE " + path + R"( {"secret":"first"})");
  EXPECT_EQ(Asked(servers.ResumeAsync(id)),
            "POST " + path + R"(/status {"suspended":false,"secret":null})");
}

TEST_F(GameServersTest, ListsMatchesAndReadsServers) {
  const std::string one = R"({"id": 7, "connected_players": 3, "kv": {"a": "b"}})";
  Answer("[" + one + "]");
  // The task is kept in a variable because its result is read again after Asked() has run it.
  const auto list = servers.ListAsync({.limit = 5, .tag = "a b&c=d", .suspended = true});
  EXPECT_THAT(Asked(list), testing::StartsWith("GET /gameservers?region=&slug=&tag=a%20b%26c%3Dd"
                                               "&size=&max_players=0&suspended=true&limit=5 "));
  EXPECT_EQ(list.Result().at(0).connectedPlayers, 3);
  // The cloud still answers with a list, which cannot be read as a single server.
  EXPECT_THROW(Asked(servers.GetAsync(7)), cloud::ResponseDeserializationException);
  Answer(one);
  EXPECT_EQ(world.Ended(servers.GetAsync(7)).Result().kv.at("a"), "b");

  Answer(R"({"gameserver": )" + one + "}");
  const auto match = servers.MatchAsync({.slug = "s"});
  EXPECT_EQ(Asked(match), R"(POST /gameservers/match {"max_players":0,"region":null,"size":null,)"
                          R"("slug":"s","tag":null})");
  EXPECT_EQ(match.Result()->id, 7u);
  Answer(R"({"gameserver": null})");
  EXPECT_FALSE(world.Ended(servers.MatchAsync({})).Result());
}

}  // namespace
}  // namespace quellin::periphery::server
