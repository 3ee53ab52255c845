/*
 * Checks how queries tell the server what this client wants to receive. A live query sends its
 * position, extent and buffer, through an entity of its own or through that of the object it sits
 * on; a tag query always uses the entity of its object. The tests change a query's members, let
 * frames pass and compare what world.client.Take returns.
 */
#include "quellin/bridge/QuellinLiveQuery.h"
#include "quellin/bridge/QuellinTagQuery.h"
#include "quellin/bridge/tests/NetworkedWorld.h"

namespace quellin::bridge {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

TEST(LiveQuery, TellsTheServerWhereThisClientLooks) {
  NetworkedWorld world;
  auto& query = world.Add<QuellinLiveQuery>("Eyes");
  query.extent = 10;
  query.distanceUpdateThreshold = 1;
  world.Frames();
  world.client.Enter();
  EXPECT_THAT(world.client.Take(),
              ElementsAre("create 32768 on Default: ",
                          "update 32768: WorldPositionQuery((0.00, 0.00, 0.00); 10; 0)"));

  const auto updates = [&] {
    world.Frames(2);
    return world.client.Take();
  };
  // A move has to be longer than the threshold: a distance of 1 is not more than 1, so nothing is
  // sent. At x = 2 the distance from the last place sent is 2.
  query.GetTransform().SetPosition({1, 0, 0});
  EXPECT_THAT(updates(), IsEmpty());
  query.GetTransform().SetPosition({2, 0, 0});
  EXPECT_THAT(updates(), ElementsAre(HasSubstr("((2.00, 0.00, 0.00); 10; 0)")));
  query.buffer = 3;
  EXPECT_THAT(updates(), ElementsAre(HasSubstr("10; 3)")));
  // A new origin changes the position at once, without waiting for a frame or for the threshold.
  world.bridge.floatingOriginManager()->SetFloatingOrigin({5, 0, 0});
  EXPECT_THAT(world.client.Take(), ElementsAre(HasSubstr("WorldPositionQuery")));

  // Switching off removes the component but keeps the entity. The new extent is not sent while the
  // query is off.
  query.SetEnabled(false);
  query.extent = 20;
  EXPECT_THAT(updates(), ElementsAre("remove from 32768: 3"));
  world.client.Leave();
  world.client.Enter();
  EXPECT_THAT(updates(), IsEmpty()) << "it is still switched off";
  // The entity of the former connection is gone, so a new one is created under the next number.
  query.SetEnabled(true);
  EXPECT_THAT(world.client.Take(),
              ElementsAre(HasSubstr("create 32769"), HasSubstr("update 32769")));

  // The server refuses the query by destroying its entity. The query then disables itself instead
  // of asking again.
  world.client.Destroy({32769}, DestroyReason::MaxQueriesReached);
  EXPECT_FALSE(query.IsEnabled());
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("Query on  `Eyes` will be disabled")));
}

/// Gives the guests' template a query that comes before its networked object.
void PutQueryFirst() {
  engine::SceneObject& guest = *engine::Template("templates/Guest");
  const auto& original = *guest.Get<sync::QuellinSync>();
  guest.Add<QuellinLiveQuery>().extent = 10;
  // Components keep the order in which they were added, so a second sync behind the query is the
  // way to put the query first. Its settings are copied while the original still exists.
  auto& sync = guest.Add<sync::QuellinSync>();
  sync.quellinSyncConfig = original.quellinSyncConfig;
  sync.bakedScriptType = original.bakedScriptType;
  // Finds the earlier of the two syncs, the original.
  engine::DestroyNow(guest.Get<sync::QuellinSync>());
}

TEST(LiveQuery, OnAnObjectAsksThroughWhateverEntityThatHas) {
  NetworkedWorld world;
  PutQueryFirst();
  world.client.Enter();
  const auto told = [&] {
    world.Frames(2);
    return world.client.Take();
  };
  // There is one create for both: the query waits for the guest's entity although it starts before
  // the sync does.
  Badge& mine = world.AddGuest();
  EXPECT_THAT(told(), ElementsAre(HasSubstr("create 32768"),
                                  HasSubstr("update 32768: WorldPositionQuery")));
  mine.Owner().SetActive(false);
  world.Frames(5);
  world.client.Take();
  // Back in use, the guest has a new entity, and the query must move to it rather than write to
  // 32768.
  mine.Owner().SetActive(true);
  EXPECT_THAT(told(), ElementsAre(HasSubstr("create 32769"),
                                  HasSubstr("update 32769: WorldPositionQuery")));

  // The first two records are enough to make the guest. Its entity belongs to another client, so
  // the query must not create one of its own for it.
  world.client.Create({7}, {world.Guest("Ben")[0], world.Guest("Ben")[1]});
  EXPECT_THAT(told(), testing::Each(Not(HasSubstr("create")))) << "not around somebody else";
}

TEST(TagQuery, GoesWithTheEntityOfItsObject) {
  NetworkedWorld world;
  world.client.Enter();
  Badge& guest = world.AddGuest();
  world.Frames(2);
  world.client.Take();
  auto& query = guest.Owner().Add<QuellinTagQuery>();
  // The tags are separated by commas here and sent as a list.
  query.quellinTag = "red,blue";
  world.Frames();
  EXPECT_THAT(world.client.Take(), ElementsAre("update 32768: TagQuery(red|blue)"));
  query.quellinTag = "";
  world.Frames(2);
  EXPECT_THAT(world.client.Take(), ElementsAre("remove from 32768: 13"));
  EXPECT_THAT(world.lines.Texts(), testing::Each(HasSubstr("Tag query has no tag")));
  // The component was removed along with the tag, so destroying the query has nothing left to
  // send.
  engine::DestroyNow(&query);
  EXPECT_THAT(world.client.Take(), IsEmpty());
}

}  // namespace
}  // namespace quellin::bridge
