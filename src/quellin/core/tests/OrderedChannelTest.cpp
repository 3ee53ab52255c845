/*
 * Sends commands through the ordered channels, which must deliver them once and in the order they
 * were pushed, whatever packets are lost. A command that cannot be delivered yet holds up those
 * behind it until it has waited too long.
 */
#include <gmock/gmock.h>

#include <random>

#include "quellin/core/InOrderedNetworkChannel.h"
#include "quellin/core/OutOrderedNetworkChannel.h"
#include "quellin/core/tests/SomeEntities.h"
#include "quellin/core/tests/TestLine.h"

namespace quellin::core {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

class OrderedChannelTest : public testing::Test {
 protected:
  OrderedChannelTest() {
    line.out = std::make_unique<OutOrderedNetworkChannel>(line.schema, line.stats, line.logger);
    line.in = std::make_unique<InOrderedNetworkChannel>(line.schema, line.receiver, line.stats,
                                                        line.clock, line.logger);
    // Makes Anna exist, since this channel refuses to create entities and her commands would
    // otherwise wait.
    line.receiver.entities[kAnna];
  }

  void Say(const std::string& text, const Entity& entity = kAnna) {
    line.out->PushCommand(*MakeSay(entity, text), line.tags, IOutNetworkChannel::kAnySize);
  }

  TestLine line;
};

TEST_F(OrderedChannelTest, CommandsArriveOnceAndInOrderWhateverIsLost) {
  std::mt19937 random(1);
  std::vector<std::string> expected;
  // More than there are numbers, and more at a time than the window holds.
  for (int i = 0; i < 40000; ++i) {
    expected.push_back(std::to_string(i));
    Say(expected.back());
  }
  while (line.out->HasChanges()) {
    while (line.packets.size() < 10) line.Send(4000);
    // About three in ten are lost, with ten packets under way, so later commands often arrive
    // before earlier ones.
    random() % 10 < 3 ? line.Lose() : line.Deliver();
  }
  // Compares the whole list, so a gap, a repetition or a swap would each fail.
  EXPECT_EQ(line.News(), expected);
}

TEST_F(OrderedChannelTest, LaterCommandsWaitForTheEntityOfAnEarlierOne) {
  Say("one");
  Say("to the unknown", kBert);
  Say("two");
  line.Send();
  line.Deliver();
  // "two" is for Anna, who exists, but it may not overtake the command for Bert.
  EXPECT_THAT(line.News(), ElementsAre("one"));
  line.clock.Pass(4s);
  line.Flush();
  EXPECT_THAT(line.News(), IsEmpty());
  // After five seconds the command for Bert is given up, and "two" is free to go. At four it still
  // waited.
  line.clock.Pass(1s);
  line.Flush();
  EXPECT_THAT(line.News(), ElementsAre("two"));
}

TEST_F(OrderedChannelTest, HoldsCommandsBackAndTakesNothingElse) {
  Say("one");
  EXPECT_FALSE(line.Send(1280, true));
  EXPECT_TRUE(line.Send());
  EXPECT_FALSE(line.Send()) << "it is on its way";
  // An unconfirmed command counts as a change, although there is nothing to send for now.
  EXPECT_TRUE(line.out->HasChanges());
  while (!line.packets.empty()) line.Deliver();
  EXPECT_FALSE(line.out->HasChanges());
  EXPECT_THROW(line.out->CreateEntity(kBert, {}), std::logic_error);
}

}  // namespace
}  // namespace quellin::core
