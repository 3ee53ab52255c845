/*
 * Checks which channels an outgoing connection accepts, and that the entity registry answers from
 * the containers it was handed, not from copies of them. The two tests share nothing. Refusals are
 * compared by their whole text, so rewording a message breaks a test.
 */
#include <gmock/gmock.h>

#include "quellin/core/BuiltInChannels.h"
#include "quellin/core/EntityRegistry.h"
#include "quellin/core/OutOrderedNetworkChannel.h"
#include "quellin/core/tests/TestSchema.h"
#include "quellin/foundation/Log.h"

namespace quellin::core {
namespace {

TEST(OutConnection, TakesOnlyChannelsThatAPacketCanName) {
  const TestSchema schema;
  const Logger logger = Log::GetLogger<OutConnection>();
  wire::StubStats stats;
  OutConnection connection({}, logger);
  const auto add = [&](std::uint8_t id) {
    connection.AddChannel(ChannelID(id),
                          std::make_unique<OutOrderedNetworkChannel>(schema, stats, logger));
  };
  const auto refused = [](const char* why) {
    return testing::ThrowsMessage<std::invalid_argument>(testing::StrEq(why));
  };
  // 14 is the highest number accepted. Adding it again and adding 15 are refused for different
  // reasons.
  add(14);
  EXPECT_FALSE(connection.GetChannel(ChannelID(14)).HasChanges());
  EXPECT_THAT([&] { add(14); }, refused("Failed to add channel, duplicate ChannelID 14"));
  EXPECT_THAT([&] { add(15); }, refused("Invalid ChannelID 15, only channels 0-14 are supported"));
  EXPECT_THAT([&] { connection.AddChannel({}, nullptr); }, refused("channel must not be null"));
}

TEST(EntityRegistry, FollowsWhatItWasGiven) {
  constexpr Entity kEntity{5};
  EntitySet known;
  EntityMap<AuthorityType> authorities;
  // Built while both containers are empty, yet its later answers follow what is added to them, so
  // they have to outlive it.
  const EntityRegistry registry(known, authorities);
  EXPECT_FALSE(registry.EntityExists(kEntity));
  EXPECT_FALSE(registry.HasAuthorityOverEntity(kEntity, AuthorityType::Input));
  known.Add(kEntity);
  authorities[kEntity] = AuthorityType::Input;
  EXPECT_TRUE(registry.EntityExists(kEntity));
  EXPECT_TRUE(registry.HasAuthorityOverEntity(kEntity, AuthorityType::Input));
  // Authority over the input does not count as full authority.
  EXPECT_FALSE(registry.HasAuthorityOverEntity(kEntity, AuthorityType::Full));
}

}  // namespace
}  // namespace quellin::core
