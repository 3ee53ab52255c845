/*
 * Runs bridges against a simulated cloud to check where their login comes from and when it ends.
 * AddBridge puts the account choice and a fake client in place before the bridge's object becomes
 * active, and the tests then let the world run until a login or a connection shows. A guest login
 * belongs to its bridge and ends with it, while the main account's login outlives the bridge that
 * uses it. The last test goes on from login through a lobby to the room.
 */
#include <gmock/gmock.h>

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/tests/CloudWorld.h"
#include "quellin/periphery/lobbies/LobbiesService.h"
#include "quellin/testing/FakeClient.h"
#include "quellin/testing/TestSchema.h"

namespace quellin::bridge {
namespace {

using testing::ElementsAre, testing::HasSubstr;

struct BridgeCloudTest : testing::Test {
  QuellinBridge& AddBridge(QuellinBridgePlayerAccount account) {
    // A new active scene for each call keeps two bridges of one test out of the same scene.
    const engine::Scene scene = engine::Scenes::Make("Scene");
    engine::Scenes::SetActive(scene);
    auto& object = engine::SceneObject::Make("Bridge");
    object.SetActive(false);
    auto& bridge = object.Add<QuellinBridge>();
    bridge.playerAccount = account;
    bridge.UseClient(std::make_unique<FakeClient>());
    object.SetActive(true);
    return bridge;
  }

  cloud::CloudWorld world;
  TestSchema schema;
};

TEST_F(BridgeCloudTest, LogsInAsAGuestOfItsOwn) {
  auto& bridge = AddBridge(QuellinBridgePlayerAccount::AutoLoginAsGuest);
  const auto service = bridge.CloudService();
  ASSERT_TRUE(service);
  EXPECT_TRUE(world.Live([&] { return service->IsLoggedIn(); }));
  EXPECT_EQ(bridge.CloudService(), service);
  EXPECT_EQ(bridge.uniqueId, service->GetCloudUniqueId().text);
  // Nothing waits to be sent here, so the login ends together with the bridge, without a further
  // frame.
  engine::DestroyNow(&bridge.Owner());
  EXPECT_FALSE(service->IsLoggedIn());
}

/// Has something to send until the test says otherwise.
struct Saving : cloud::CloudFeature {
  explicit Saving(std::shared_ptr<cloud::AuthClient>) {}
  bool IsBusy() const override { return isBusy; }
  bool isBusy = true;
};

TEST_F(BridgeCloudTest, ItsLoginLastsUntilAllIsSavedAndTheNextBridgeIsTheSameGuest) {
  auto& bridge = AddBridge(QuellinBridgePlayerAccount::AutoLoginAsGuest);
  const auto leaving = bridge.CloudService();
  world.Ended(leaving->WaitForCloudServiceLoginAsync()).Result();
  const auto player = leaving->Auth().GetPlayerAccountId();
  auto& saving = leaving->Get<Saving>();
  engine::DestroyNow(&bridge.Owner());
  // The second bridge starts while the first login is still held open by the busy feature, and a
  // second later that login must still stand.
  const auto next = AddBridge(QuellinBridgePlayerAccount::AutoLoginAsGuest).CloudService();
  world.Seconds(1);
  EXPECT_TRUE(leaving->IsLoggedIn());

  // With nothing left to send the old login ends and the new bridge gets its own; the equal player
  // id shows that the guest was handed on, not made anew.
  saving.isBusy = false;
  ASSERT_TRUE(world.Live([&] { return next->IsLoggedIn(); }));
  EXPECT_FALSE(leaving->IsLoggedIn());
  EXPECT_EQ(next->Auth().GetPlayerAccountId(), player);
}

TEST_F(BridgeCloudTest, OneAloneUsesTheMainAccount) {
  auto& first = AddBridge(QuellinBridgePlayerAccount::Main);
  EXPECT_FALSE(first.CloudService());
  const auto login = cloud::QuellinCloud::LoginAsGuest();
  ASSERT_TRUE(world.Live([&] { return login.Completion().IsDone(); }));
  const auto services = cloud::PlayerAccount::Main()->Services();
  EXPECT_EQ(first.CloudService(), services);

  // The main account takes one bridge at a time, so the second falls back to None and the lookup
  // still yields the first.
  auto& second = AddBridge(QuellinBridgePlayerAccount::Main);
  EXPECT_EQ(second.playerAccount, QuellinBridgePlayerAccount::None);
  EXPECT_NE(second.CloudService(), services);
  EXPECT_EQ(QuellinBridge::Find(*cloud::PlayerAccount::Main()), &first);
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(HasSubstr("already connected to the same player account")));
  engine::DestroyNow(&first.Owner());
  EXPECT_TRUE(services->IsLoggedIn()) << "it is not the bridge's own";
  EXPECT_FALSE(QuellinBridge::Find(*cloud::PlayerAccount::Main()));
}

TEST_F(BridgeCloudTest, JoinsTheRoomWhenALobbyOfItsLoginBeginsToPlay) {
  using periphery::lobbies::LobbiesService;
  world.cloud.HostRooms({.open = [](auto&) { return zevrin::local::RoomPlace{"10.0.0.5", 7000}; }});
  auto& host = AddBridge(QuellinBridgePlayerAccount::AutoLoginAsGuest);
  auto& guest = AddBridge(QuellinBridgePlayerAccount::AutoLoginAsGuest);
  auto& former = AddBridge(QuellinBridgePlayerAccount::None);
  // Takes the guest's service and gives it up again, so that the last check can show that this
  // bridge no longer follows that lobby into its room.
  former.cloud.Set(guest.CloudService(), false);
  former.cloud.Set(nullptr, false);
  ASSERT_TRUE(world.Live(
      [&] { return host.CloudService()->IsLoggedIn() && guest.CloudService()->IsLoggedIn(); }));

  const auto enter = [&](QuellinBridge& bridge) {
    auto& lobbies = bridge.CloudService()->Get<LobbiesService>();
    return world.Ended(lobbies.FindOrCreateLobbyAsync({}, {.region = "eu"})).Result();
  };
  // The host enters first and so owns the lobby that the guest's equal request then finds; the
  // owner's actions start the session for both.
  const auto lobby = enter(host);
  enter(guest);
  world.Ended(lobby->LobbyOwnerActions()->StartGameSessionAsync()).Result();
  EXPECT_TRUE(
      world.Live([&] { return host.Client()->IsConnecting() && guest.Client()->IsConnecting(); }));
  EXPECT_FALSE(former.Client()->IsConnecting());
}

}  // namespace
}  // namespace quellin::bridge
