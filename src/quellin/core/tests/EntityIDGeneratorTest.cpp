/*
 * Tests how entity IDs are given out, taken back and given out again with a higher version, and
 * which releases and ranges are refused.
 */
#include "quellin/core/EntityIDGenerator.h"

#include <gmock/gmock.h>

namespace quellin::core {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(EntityIDGenerator, UsesEachIndexOnceBeforeAnyComesAgain) {
  // Both ends belong to the range, so there are just two indices to give.
  EntityIDGenerator ids(0x8000, 0x8001, Entity::Relative);
  const Entity first = *ids.GetEntity();
  EXPECT_EQ(first, (Entity{0x8000}));
  ids.ReleaseEntity(first);
  // The index that was never used goes before the one just released, which comes back afterwards
  // as version 1.
  EXPECT_EQ(ids.GetEntity(), (Entity{0x8001}));
  EXPECT_EQ(ids.GetEntity(), (Entity{0x8000, 1}));
  EXPECT_EQ(ids.GetEntity(), std::nullopt);
  for (int version = 1; version < 16; ++version) {
    ids.ReleaseEntity({0x8000, static_cast<std::uint8_t>(version)});
    // Versions run from 0 to 15: releasing version 15 gives (15 + 1) % 16 = 0.
    EXPECT_EQ(ids.GetEntity(), (Entity{0x8000, static_cast<std::uint8_t>((version + 1) % 16)}));
  }
  ids.ReleaseEntity({0x8001});
  // Forgets that 0x8000 is still given out and 0x8001 was used, so numbering starts afresh.
  ids.Reset();
  EXPECT_EQ(ids.GetEntity(), first);
}

TEST(EntityIDGenerator, TakesNothingBackThatItDidNotGive) {
  EntityIDGenerator ids(0x8000, 0xFFFE, Entity::Relative);
  ids.GetEntity();
  ids.GetEntity();
  ids.ReleaseEntity({0x8001});
  const std::pair<Entity, std::string> cases[] = {
      {{5}, "invalid ID: 5 < 32768"},
      {{0xFFFF}, "invalid ID: 65535 > 65534"},
      {{0x8002}, "not assigned"},
      {{0x8001}, "already released"},
      {{0x8000, 0, Entity::Absolute}, "Expected relative got absolute"},
  };
  for (const auto& [entity, why] : cases) {
    EXPECT_THAT([&] { ids.ReleaseEntity(entity); },
                ThrowsMessage<std::logic_error>(HasSubstr(why)));
  }
  // One bad bound each: an end of 0xFFFF, a start of 0, a start above the end.
  EXPECT_THROW(EntityIDGenerator(1, 0xFFFF, Entity::Relative), std::invalid_argument);
  EXPECT_THROW(EntityIDGenerator(0, 5, Entity::Absolute), std::invalid_argument);
  EXPECT_THROW(EntityIDGenerator(6, 5, Entity::Absolute), std::invalid_argument);
}

}  // namespace
}  // namespace quellin::core
