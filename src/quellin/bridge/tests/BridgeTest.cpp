#include "quellin/bridge/tests/NetworkedWorld.h"

namespace quellin::bridge {
namespace {

using testing::ElementsAre;

TEST(Bridge, StepsItsClientAroundTheComponents) {
  NetworkedWorld world;
  struct Script : engine::Component {
    std::string* steps;
    void EachFrame() override { *steps += "frame "; }
    void EachFrameLate() override { *steps += "late "; }
    void EachPhysicsStep() override { *steps += "physics "; }
  };
  std::string steps;
  world.Add<Script>().steps = &steps;
  world.client.onReceive = [&] { steps += "receive "; };
  world.client.onSend = [&] { steps += "send "; };
  world.client.Enter();
  world.Frames(1, 0.02);
  EXPECT_EQ(steps, "receive physics receive frame late send ");
}

TEST(Bridge, TellsOthersOfItsObjectsAndWhatChangesInThem) {
  NetworkedWorld world;
  world.bridge.enableClientConnections = false;
  Badge& mine = world.AddGuest("Ann", {1, 2, 3});
  world.client.Enter();
  EXPECT_THAT(world.client.Take(),
              ElementsAre("create 32768 on Default: WorldPosition((1.00, 2.00, 3.00)), "
                          "AssetId(1433782146; False)"));
  world.Frames();
  EXPECT_THAT(world.client.Take(),
              ElementsAre("update 32768: WorldPosition((1.00, 2.00, 3.00)), Badge(Ann; 0)"));
  mine.size = 5;
  world.Frames(4);
  EXPECT_THAT(world.client.Take(), ElementsAre("update 32768: Badge(5)"));
}

TEST(Bridge, MakesTheObjectsThatOthersAskFor) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ben", {4, 0, 0}));
  Badge* guest = world.Find({7});
  ASSERT_TRUE(guest);
  EXPECT_EQ(guest->name, "Ben");
  EXPECT_EQ(guest->Owner().name, "[network] Guest");
  world.client.Destroy({7});
  world.Frames(2);
  EXPECT_FALSE(world.Find({7}));
}

}  // namespace
}  // namespace quellin::bridge
