#include <gmock/gmock.h>

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/cloud/QuellinCloud.h"
#include "quellin/cloud/tests/CloudWorld.h"
#include "quellin/testing/FakeClient.h"
#include "quellin/testing/TestSchema.h"

namespace quellin::bridge {
namespace {

using testing::ElementsAre, testing::HasSubstr;

struct BridgeCloudTest : testing::Test {
  QuellinBridge& AddBridge(QuellinBridgePlayerAccount account) {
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
  engine::DestroyNow(&bridge.Owner());
  EXPECT_FALSE(service->IsLoggedIn());
}

TEST_F(BridgeCloudTest, OneAloneUsesTheMainAccount) {
  auto& first = AddBridge(QuellinBridgePlayerAccount::Main);
  EXPECT_FALSE(first.CloudService());
  const auto login = cloud::QuellinCloud::LoginAsGuest();
  ASSERT_TRUE(world.Live([&] { return login.Completion().IsDone(); }));
  const auto services = cloud::PlayerAccount::Main()->Services();
  EXPECT_EQ(first.CloudService(), services);

  auto& second = AddBridge(QuellinBridgePlayerAccount::Main);
  EXPECT_EQ(second.playerAccount, QuellinBridgePlayerAccount::None);
  EXPECT_NE(second.CloudService(), services);
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(HasSubstr("already connected to the same player account")));
  engine::DestroyNow(&first.Owner());
  EXPECT_TRUE(services->IsLoggedIn()) << "it is not the bridge's own";
}

}  // namespace
}  // namespace quellin::bridge
