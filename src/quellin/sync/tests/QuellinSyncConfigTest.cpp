/*
 * Tests how a template's config gets its network id from its text id, how the registry accepts,
 * refuses and forgets configs, and what is told when an object is wanted without a bridge.
 */
#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"

namespace quellin::sync {
namespace {

using testing::ElementsAre, testing::HasSubstr;

// The asset's name differs from its id, so the last test can tell that the log line gives the
// name.
QuellinSyncConfig& MakeConfig(const std::string& id) {
  auto& config = engine::Assets::Make<QuellinSyncConfig>("Template " + id);
  config.id = id;
  return config;
}

std::string NetworkIdOf(const std::string& id) {
  return QuellinSyncConfig::NetworkAssetIdToString(MakeConfig(id).GetNetworkAssetId());
}

TEST(QuellinSyncConfig, HasTheNumberThatAllClientsWorkOut) {
  // Fixed results, because clients must agree on the number without exchanging it; a change here
  // would part them from clients that still use the old one.
  EXPECT_EQ(NetworkIdOf("abc"), "418632AA");
  EXPECT_EQ(NetworkIdOf("a"), "162CB7BD");
}

TEST(QuellinSyncConfig, IsFoundByEitherIdOnceRegistered) {
  auto& registry = QuellinSyncConfigRegistry::Instance();
  auto& config = MakeConfig("abc");
  EXPECT_TRUE(registry.Register(config));
  // Refused are the same config again, another with an id in use, and one with an empty id.
  EXPECT_FALSE(registry.Register(config));
  EXPECT_FALSE(registry.Register(MakeConfig("abc")));
  EXPECT_FALSE(registry.Register(MakeConfig("")));
  EXPECT_EQ(registry.TryGetFromAssetId("abc"), &config);
  EXPECT_EQ(registry.GetFromNetworkId(0x418632AA), &config);

  // Releasing the asset also takes it out of the registry, which frees the id for a new config.
  engine::Assets::Release(&config);
  EXPECT_FALSE(registry.TryGetFromAssetId("abc"));
  EXPECT_TRUE(registry.Register(MakeConfig("abc")));
}

TEST(QuellinSyncConfig, GivesNoObjectToASceneWithoutABridge) {
  RuntimeSettings::SetInstance({});
  engine::TestWorld world;
  EXPECT_FALSE(MakeConfig("abc").GetInstance().Result());
  // One matcher means exactly one line, so a further message would fail the test too.
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("config=Template abc")));
}

}  // namespace
}  // namespace quellin::sync
