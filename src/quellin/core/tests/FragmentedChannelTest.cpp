/*
 * Sends entities through a pair of fragmented channels, each wrapped around an ordinary one, over
 * a line on which the test decides which packets are lost. Values too long for one packet have to
 * come out whole, small ones have to share packets, and the number of channel packets under way is
 * limited. The last test checks the map of fragment runs by itself.
 */
#include <gmock/gmock.h>

#include <random>

#include "engine/core/CaughtLines.h"
#include "quellin/core/InFragmentedNetworkChannel.h"
#include "quellin/core/InNetworkChannel.h"
#include "quellin/core/OutFragmentedNetworkChannel.h"
#include "quellin/core/OutNetworkChannel.h"
#include "quellin/core/tests/SomeEntities.h"
#include "quellin/core/tests/TestLine.h"

namespace quellin::core {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class FragmentedChannelTest : public testing::TestWithParam<wire::BitTags> {
 protected:
  FragmentedChannelTest() {
    line.out = std::make_unique<OutFragmentedNetworkChannel>(
        std::make_unique<OutNetworkChannel>(line.schema, line.ackedEntities, line.stats, line.clock,
                                            line.logger),
        line.logger);
    line.in = std::make_unique<InFragmentedNetworkChannel>(std::make_unique<InNetworkChannel>(
        ChannelID::Fragmented, line.schema, line.receiver, line.stats, line.clock, line.logger));
  }

  void Create(const Entity& entity, const std::string& name) {
    line.out->CreateEntity(entity, std::vector{Name::New(name, line.frame)});
  }
  void Update(const Entity& entity, const std::string& name) {
    line.out->UpdateComponents(entity, std::vector{Name::New(name, line.frame)});
  }

  TestLine line{GetParam()};
};

TEST_P(FragmentedChannelTest, ALongValueArrivesWholeWhateverIsLost) {
  std::mt19937 random(1);
  std::string novel(100 * 1024, ' ');
  // Random letters, so that a piece put in the wrong place would show.
  for (char& letter : novel) letter = static_cast<char>('a' + random() % 26);
  Create(kAnna, novel);
  int packets = 0;
  for (; line.receiver.entities.empty(); ++packets) {
    while (line.packets.size() < 5) line.Send();
    // Takes the oldest packet off the line and loses about three in ten, while the loop keeps five
    // under way.
    random() % 10 < 3 ? line.Lose() : line.Deliver();
  }
  EXPECT_EQ(line.receiver.entities[kAnna][32], novel);
  // Lost packets count too. 102400 letters in fewer than 140 packets means more than 730 letters
  // for each on average.
  EXPECT_LT(packets, 140);
}

TEST_P(FragmentedChannelTest, ShortBodiesFillAPacketEach) {
  for (std::uint32_t i = 0; i < 100; ++i) Create({0x8000 + i}, std::string(50, 'x'));
  for (int i = 0; i < 5; ++i) {
    line.Send();
    line.Deliver();
    // Twelve creations carry 600 letters of names alone, so small bodies must be packed together.
    // Five such packets need 60 of the 100 entities.
    EXPECT_GE(line.News().size(), 12u);
  }
}

TEST_P(FragmentedChannelTest, AChannelPacketThatArrivesFirstMakesOlderOnesLost) {
  // Too long for one packet, so losing the first leaves a gap that the second cannot fill.
  Create(kAnna, std::string(2000, 'a'));
  line.Send();
  line.Send();
  Update(kAnna, "Anna");
  Create(kBert, "Bert");
  line.Send();
  line.Lose();
  line.Deliver();
  line.Deliver();
  // Bert's later channel packet is complete and is not kept waiting for Anna's.
  EXPECT_THAT(line.News(), ElementsAre("Create 32769 Bert"));
  while (line.out->HasChanges()) {
    line.Send();
    line.Deliver();
  }
  // Her creation had to be sent again, and it ends with the newer name, not the 2000 letters.
  EXPECT_EQ(line.receiver.entities[kAnna][32], "Anna");
}

TEST_P(FragmentedChannelTest, OnlyEightChannelPacketsAreOnTheirWay) {
  Create(kAnna, "0");
  for (int i = 1; i <= 40; ++i) {
    // Nothing is delivered in this loop, so from the ninth on there is no room, although each
    // update leaves something to send.
    EXPECT_EQ(line.Send(), i <= 8) << i;
    Update(kAnna, std::to_string(i));
  }
  // Their numbers start again after 31.
  for (int i = 0; i < 100; ++i) {
    while (!line.packets.empty()) line.Deliver();
    Update(kAnna, std::to_string(i));
    line.Send();
  }
  // The loop delivers before it sends, so the packet of the last round is still under way.
  line.Deliver();
  EXPECT_EQ(line.receiver.entities[kAnna][32], "99");
}

TEST_P(FragmentedChannelTest, WarnsOfWhatTakesVeryLong) {
  const engine::CaughtLines lines;
  // The warning is due at the first packet, long before the transfer ends.
  Create(kAnna, std::string(200 * 1024, 'a'));
  line.Send();
  EXPECT_THAT(lines.Texts().back(),
              HasSubstr("Started transferring 200KB of data over a fragmented "
                        "channel. It will take more than 16 seconds"));
}

INSTANTIATE_TEST_SUITE_P(Tags, FragmentedChannelTest,
                         testing::Values(wire::BitTags::None, wire::BitTags::Debug));

TEST(FragmentMap, JoinsWhatTouchesAndSplitsWhatIsCutOut) {
  FragmentMap map;
  // Writes each run as its first index and its length: "6+4" covers 6 to 9.
  const auto runs = [&] {
    std::string text;
    for (const auto& run : map.FragmentSections())
      text += TextOf(run.Index(), "+", run.Count(), " ");
    return text;
  };
  map.Add({0, 3});
  map.Add({6, 4});
  map.Add({12, 1});
  EXPECT_EQ(runs(), "0+3 6+4 12+1 ");
  // Fills the gap from 3 to 5, so both neighbours and the new run become one.
  map.Add({3, 3});
  // All of 0 to 9 is there, but the run at 12 lies outside, so it is not whole.
  EXPECT_TRUE(!map.IsWhole(10));
  EXPECT_EQ(runs(), "0+10 12+1 ");
  // Index 9 is already there, and in the next line index 12 is: a partial overlap is refused too.
  EXPECT_THROW(map.Add({9, 2}), std::logic_error);
  EXPECT_THROW(map.Add({11, 2}), std::logic_error);

  map.Remove({12, 1});
  EXPECT_TRUE(map.IsWhole(10));
  // Cuts 2 to 4 out of the middle, leaving 0+2 and 5+5. The next two calls trim these at the start
  // and at the end.
  map.Remove({2, 3});
  map.Remove({0, 1});
  map.Remove({9, 1});
  EXPECT_EQ(runs(), "1+1 5+4 ");
  EXPECT_THROW(map.Remove({8, 2}), std::logic_error);
  EXPECT_THROW(map.Remove({0, 1}), std::logic_error);
  // Index 8 was there when removing 8 and 9 failed. It still is, so a refused removal changes
  // nothing.
  EXPECT_EQ(runs(), "1+1 5+4 ");
}

}  // namespace
}  // namespace quellin::core
