/*
 * Tests QuellinRelayManager with a scripted relay, scripted players and fake transports in place
 * of real connections. Join opens a connection, for which the manager asks MakeHolder for a holder
 * with a fake line. The tests put packets on either side, call Update and compare what has passed,
 * what player and relay were told, and what was logged.
 */
#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/periphery/hosting/RelayConnectionHolder.h"
#include "quellin/periphery/hosting/tests/TestRelay.h"
#include "quellin/wire/tests/FakeTransport.h"

namespace quellin::periphery::hosting {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::SizeIs;

struct RelayTest : testing::Test {
  /// A player, and his way to the server.
  struct Joined {
    std::shared_ptr<TestPlayer> player;
    wire::FakeTransport& line;
  };

  RelayTest() { manager.SetRelay(relay); }

  Joined Join() {
    const auto player = std::make_shared<TestPlayer>();
    manager.OpenRelayConnection(player);
    // Relies on the manager calling MakeHolder before it returns, since that is what sets
    // lastLine.
    return {player, *lastLine};
  }
  QuellinRelayManager::Holder MakeHolder(std::shared_ptr<IRelayConnection> player) {
    auto line = std::make_unique<wire::FakeTransport>();
    lastLine = line.get();
    // The extra owner keeps the line alive after the manager has closed the connection, so the
    // references in Joined stay valid.
    return holders.emplace_back(
        std::make_shared<RelayConnectionHolder>(EndpointData(), player, logger, std::move(line)));
  }

  engine::TestWorld world;
  // The comma puts the settings in place before the logger is made.
  const Logger logger = (RuntimeSettings::SetInstance({}), Log::GetLogger<RelayTest>());
  const std::shared_ptr<TestRelay> relay = std::make_shared<TestRelay>();
  std::vector<QuellinRelayManager::Holder> holders;  // keep the lines for a look afterwards
  wire::FakeTransport* lastLine = nullptr;
  // Declared last, so it goes first and can still use the logger and the holders while it does.
  QuellinRelayManager manager{logger, [this](auto player) { return MakeHolder(player); }};
};

TEST_F(RelayTest, PassesPacketsOnAndSaysGoodbyeAfterTheLast) {
  // Without an open relay this does nothing: "update" occurs only once in what is told below.
  manager.Update();
  manager.Open({});
  const auto [player, line] = Join();
  EXPECT_THROW(manager.OpenRelayConnection(player), std::invalid_argument);
  player->toServer = {{1, 2}};
  line.incoming = {{3}};
  manager.Update();
  EXPECT_THAT(player->fromServer, ElementsAre(ElementsAre(3)));

  player->toServer = {{4}};
  manager.Close();
  // A second closing must neither send nor tell anything more.
  manager.Close();
  // The packet {4} was still waiting when Close was called, and it goes out ahead of the goodbye.
  ASSERT_THAT(line.sent, ElementsAre(ElementsAre(1, 2), ElementsAre(4), SizeIs(testing::Ge(4))));
  EXPECT_THAT(std::span(line.sent[2]).first(4), ElementsAre(0, 2, 9, 13));
  EXPECT_EQ(player->told + relay->told, "opened closed open update flush close ");
  EXPECT_FALSE(manager.CurrentRelay());
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(RelayTest, APlayerWhoFailsOrLeavesIsClosedOnceAndTheOthersGoOn) {
  manager.Open({});
  const Joined throws = Join(), silent = Join(), leaves = Join(), stays = Join();
  throws.player->onPacket = [] { throw std::runtime_error("broken"); };
  silent.line.OnError.Raise(ConnectionException("silence"));
  leaves.player->onPacket = [&] {
    // The second removal finds nothing and is logged. Joining in the same callback changes the
    // connections while the manager is going through them.
    for (int i = 0; i < 2; ++i) manager.CloseAndRemoveRelayConnection(*leaves.player);
    Join();
  };
  for (const Joined* each : {&throws, &leaves, &stays}) each->line.incoming = {{1}, {2}};
  for (int i = 0; i < 2; ++i) manager.Update();

  for (const Joined* each : {&throws, &silent, &leaves}) {
    EXPECT_EQ(each->player->told, "opened closed ");
    // The one packet sent is the goodbye, so none of them gets it twice.
    EXPECT_THAT(each->line.sent, SizeIs(1));
  }
  // The second packet is no longer delivered to a player who left during the first.
  EXPECT_THAT(leaves.player->fromServer, SizeIs(1));
  EXPECT_THAT(stays.player->fromServer, SizeIs(2));
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(HasSubstr("broken"), HasSubstr("Update error"), HasSubstr("silence"),
                          HasSubstr("Connection not found")));
}

TEST_F(RelayTest, MayBeClosedInTheMiddleOfAnUpdate) {
  manager.Open({});
  const Joined first = Join(), second = Join();
  first.line.incoming = {{1}};
  first.player->onPacket = [&] { manager.Close(); };
  manager.Update();
  // There is no "flush": closing in the middle ends the update before that step.
  EXPECT_EQ(second.player->told + relay->told, "opened closed open update close ");
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(RelayTest, WhatTheRelayThrowsIsLoggedAndAFailedOpeningLeavesItClosed) {
  relay->onCall = [](const std::string& call) { throw std::runtime_error("no " + call); };
  manager.Open({});
  manager.Update();
  manager.Close();
  // The relay throws at each call, so the missing "no update" shows that it is not updated after a
  // failed opening.
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("no open"), HasSubstr("no close")));
}

}  // namespace
}  // namespace quellin::periphery::hosting
