/*
 * Checks how entities and the objects that stand for them follow each other, in both directions.
 * Objects of this client become entities and send their changes, while entities of others arrive
 * through the fake client and get objects as the frames go by. Many tests concern the time in
 * between, when a parent hasn't come or the frame's time for new objects is spent, and what
 * arrives has to be merged, kept or dropped. When the connection ends, the others' objects go and
 * this client's own stay to be sent anew.
 */
#include "engine/ui/Camera.h"
#include "quellin/bridge/tests/ToyWorld.h"
#include "quellin/foundation/BuiltIn.h"

namespace quellin::bridge {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::HasSubstr;

TEST(Entities, OfThisClientsObjectsCarryWhatChanges) {
  NetworkedWorld world;
  Badge& mine = world.AddGuest("Ann");
  mine.club = "Chess";
  world.client.Enter();
  // The entity is created as soon as the client enters; the full state, with all three members of
  // the badge, follows as an update in the next frame.
  EXPECT_THAT(world.client.Take(),
              ElementsAre(HasSubstr("create 32768 on Default: WorldPosition((0.00")));
  world.Frames();
  EXPECT_THAT(world.client.Take(),
              ElementsAre("update 32768: WorldPosition((0.00, 0.00, 0.00)), Badge(Ann; 0; Chess), "
                          "Mood(0)"));
  mine.size = 5;
  mine.club = "Golf";  // goes with the first state alone
  // Four frames bring one update, and it carries the changed size without the name, which stayed
  // the same.
  world.Frames(4);
  EXPECT_THAT(world.client.Take(), ElementsAre("update 32768: Badge(5)"));
  // Unchanged values aren't repeated, however many frames pass.
  world.Frames(10);
  EXPECT_THAT(world.client.Take(), IsEmpty());

  // Commas part the tags in the text, and each part travels as a tag of its own. An empty text
  // takes the whole component away instead of sending an empty one.
  mine.Sync().quellinTag = "red,blue";
  world.Frames();
  EXPECT_THAT(world.client.Take(), ElementsAre("update 32768: Tag(red|blue)"));
  mine.Sync().quellinTag = "";
  world.Frames();
  EXPECT_THAT(world.client.Take(), ElementsAre("remove from 32768: 12"));

  engine::DestroyNow(&mine.Owner());
  EXPECT_THAT(world.client.Take(), ElementsAre("destroy 32768"));
}

TEST(Entities, GoWithoutAMemberThatFails) {
  NetworkedWorld world;
  Badge& mine = world.AddGuest();
  world.client.Enter();
  world.Frames();
  world.client.Take();
  // Makes one member of the badge fail while the state is gathered. The failure is logged and the
  // size still goes out.
  mine.isTorn = true;
  mine.size = 5;
  world.Frames(4);
  EXPECT_THAT(world.client.Take(), ElementsAre("update 32768: Badge(5)"));
  EXPECT_THAT(world.lines.Texts().front(), HasSubstr("torn"));
}

TEST(Entities, OfOthersGetAnObjectThatFollowsThem) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ben"));
  Badge* guest = world.Find({7});
  ASSERT_TRUE(guest);
  EXPECT_EQ(guest->name, "Ben");
  EXPECT_EQ(guest->GetTransform().Position(), engine::Vector3(1, 2, 3));
  EXPECT_EQ(guest->Owner().name, "[network] Guest");
  EXPECT_FALSE(guest->Sync().HasStateAuthority());

  world.client.Update({7}, {world.schema.New(NetworkedWorld::kBadge, {world.Text("Bert")})});
  world.Frames();
  EXPECT_EQ(guest->name, "Bert");
  // Values that came from the network must not be sent back as if they were changes made here.
  EXPECT_THAT(world.client.Take(), IsEmpty());

  // This reference turns empty when the object is destroyed, so the check below doesn't touch the
  // plain pointer.
  const engine::Ref<Badge> gone = guest;
  world.client.Destroy({7});
  world.Frames(2);
  EXPECT_FALSE(gone);
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST(Entities, WaitForTheirParentsWithAllThatArrivesForThem) {
  NetworkedWorld world;
  world.client.Enter();
  // The entities come in the wrong order: 9 hangs on 8, which hangs on 7, which is unknown so far.
  // The update and the command for 9 have to wait along with it.
  world.client.Create({9}, world.Guest("Grandchild", {8}));
  world.client.Create({8}, world.Guest("Child", {7}));
  world.client.Update({9}, {world.schema.New(NetworkedWorld::kBadge, {world.Text("Grown")})});
  const auto greet = world.schema.NewCommand(NetworkedWorld::kGreet);
  greet->entity = {9};
  greet->Arguments()[0] = world.Text("Hello");
  world.client.OnCommand.Raise(greet);
  world.Frames(2);
  EXPECT_FALSE(world.Find({8}));

  world.client.Create({7}, world.Guest("Parent"));
  // The family grows by one generation a frame: 8 after the first, 9 after the second.
  world.Frames(1);
  ASSERT_TRUE(world.Find({8}));
  EXPECT_EQ(world.Find({8})->GetTransform().Parent(), &world.Find({7})->GetTransform());
  world.Frames(1);
  ASSERT_TRUE(world.Find({9}));
  // The update was merged before the object was made, and the command was delivered once there was
  // an object to call.
  EXPECT_EQ(world.Find({9})->name, "Grown");
  EXPECT_THAT(world.Find({9})->heard, ElementsAre("Hello"));
}

TEST(Entities, WaitNoLongerForParentsThatTheyHaveLeft) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({8}, world.Guest("Free", {7}));
  world.client.Create({9}, world.Guest("Handed on", {7}));
  // The last list names components to remove. Entity 8 thereby loses its parent and can stand
  // alone, while 9 moves from 7 to 8. As 7 doesn't come in this test, anything still waiting for
  // it would fail below.
  world.client.Update({8}, {world.schema.New(0, {engine::Vector3(5, 0, 0)})},
                      {BuiltIn::ConnectedEntity});
  world.client.Update({9}, {world.schema.New(BuiltIn::ConnectedEntity, {Entity{8}})});
  world.Frames(3);
  ASSERT_TRUE(world.Find({8}) && world.Find({9}));
  EXPECT_EQ(world.Find({8})->GetTransform().Position(), engine::Vector3(5, 0, 0));
  EXPECT_EQ(world.Find({9})->GetTransform().Parent(), &world.Find({8})->GetTransform());
}

TEST(Entities, ThatAreGivenToThisClientWhileTheyWaitAreItsOwn) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({8}, world.Guest("Child", {7}));
  // The authority changes while 8 has no object yet, so it has to be remembered and be in force
  // when the object is made. The update for 8 at the end proves that its changes are really sent.
  world.client.Give({8}, AuthorityType::Full);
  world.client.Create({7}, world.Guest("Parent"));
  world.Frames(2);
  Badge& child = *engine::Ref(world.Find({8}));
  EXPECT_TRUE(child.Sync().HasStateAuthority());
  EXPECT_EQ(child.name, "Child");
  child.size = 5;
  world.Frames(4);
  EXPECT_THAT(world.client.Take(), testing::Contains("update 8: Badge(5)"));
}

TEST(Entities, OfOthersGetTheirObjectsOverSomeFramesTheNearestFirst) {
  NetworkedWorld world;
  world.client.Enter();
  world.bridge.secondsForNewObjects = 0;  // one a frame
  auto& camera = world.Add<engine::Camera>();
  camera.Owner().tag = "MainCamera";
  camera.GetTransform().SetPosition({100, 0, 0});
  const auto create = [&](Entity entity, const std::string& name, float x, Entity parent = {}) {
    auto records = world.Guest(name, parent);
    // The first record is the position, replaced here to place the entity along x.
    records[0] = world.schema.New(0, {engine::Vector3(x, 0, 0)});
    world.client.Create(entity, records);
  };
  create({6}, "Ann", 0);
  create({7}, "Ben", 10);
  create({8}, "Ben's hat", 0, {7});
  // With the camera at x 100, Eve is 10 away and Ben 90, so she gets her object before him
  // although she came later. Ann was made at once, as the first of her frame. The hat can't come
  // before Ben, its parent.
  create({9}, "Eve", 90);
  create({10}, "Ron", 95);
  world.client.Update({7}, {world.schema.New(NetworkedWorld::kBadge, {world.Text("Bert")})});
  world.client.Destroy({10});
  std::vector<std::string> come;
  for (int frame = 0; frame < 5; ++frame) {
    for (const std::uint32_t entity : {6, 7, 8, 9, 10}) {
      const Badge* badge = world.Find({entity});
      if (badge && !std::ranges::count(come, badge->name)) come.push_back(badge->name);
    }
    // One object is added a frame, so the count runs 1, 2, 3, 4 and stays at 4: Ron would be the
    // nearest of all but ended while waiting.
    EXPECT_EQ(come.size(), std::min<std::size_t>(frame + 1, 4));
    world.Frames();
  }
  // Ben shows up as "Bert", because the update that came while he waited was merged into his first
  // state.
  EXPECT_THAT(come, ElementsAre("Ann", "Eve", "Bert", "Ben's hat"));
}

TEST(Entities, WithoutAnObjectKeepLittleOfWhatArrivesForThem) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ben"));
  // The object is destroyed here while its entity lives on. No other object will take its place,
  // so nothing that arrives for it needs to be kept.
  engine::DestroyNow(&world.Find({7})->Owner());
  world.client.Create({9}, world.Guest("Child", {8}));

  struct Kept {
    int updates, commands;
  };
  const auto flood = [&](Entity entity) {
    // Weak references don't keep the records alive. Each round drops its own pointers, so whatever
    // hasn't expired at the end is still held by somebody else.
    std::vector<std::weak_ptr<void>> updates, commands;
    for (std::int32_t i = 1; i <= 1000; ++i) {
      const auto mood = world.schema.New(NetworkedWorld::kMood, {i});
      world.client.Update(entity, {mood});
      updates.push_back(mood);
      const auto greet = world.schema.NewCommand(NetworkedWorld::kGreet);
      greet->entity = entity;
      world.client.OnCommand.Raise(greet);
      commands.push_back(greet);
    }
    const auto count = [](const auto& all) {
      return static_cast<int>(std::ranges::count(all, false, &std::weak_ptr<void>::expired));
    };
    return Kept{count(updates), count(commands)};
  };
  const Kept forGone = flood({7}), forWaiting = flood({9});
  EXPECT_EQ(forGone.updates + forGone.commands, 0);
  // Updates of one component can be merged, so the thousand moods shrink to one with the latest
  // value, 1000. Commands can't be merged, so their number is limited instead.
  EXPECT_EQ(forWaiting.updates, 1);
  EXPECT_LT(forWaiting.commands, 300);

  world.client.Create({8}, world.Guest("Parent"));
  world.Frames();
  EXPECT_EQ(engine::Ref(world.Find({9}))->mood, 1000);
}

TEST(Entities, WithTheIdOfAUniqueObjectOfAnotherTemplateGetTheirOwn) {
  ToyWorld world;
  world.client.Enter();
  world.AddGuest("Door", [](sync::QuellinSync& sync) {
    sync.uniquenessType = sync::UniquenessType::NoDuplicates;
    sync.quellinUUID = "door";
  });
  // The arriving toy bears the same id text, "door", as the guest above but comes from another
  // template. It must not be matched with the guest by id alone and gets an object of its own.
  world.client.Create({7}, {world.schema.New(0, {engine::Vector3()}), world.AssetId("toy"),
                            world.schema.New(7, {world.Text("door")})});
  EXPECT_TRUE(world.bridge.GetQuellinSyncForEntity({7}));
  EXPECT_TRUE(world.AddToy().HasStateAuthority());
}

TEST(Entities, ThatEndWhileTheyWaitLeaveNothing) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({8}, world.Guest("Child", {7}));
  // The end of a waiting entity has to clear its place in the queue, or the parent's arrival would
  // bring it to life.
  world.client.Destroy({8});
  world.client.Create({7}, world.Guest("Parent"));
  world.Frames(3);
  EXPECT_FALSE(world.Find({8}));

  world.client.Create({9}, world.Guest("Child", {10}));
  // What waits is dropped with the connection. In the next one the number 10 belongs to another
  // entity, and the old child must not be attached to it.
  world.client.Leave();
  world.client.Enter();
  world.client.Create({10}, world.Guest("Somebody else's"));
  world.Frames(3);
  EXPECT_FALSE(world.Find({9}));
}

TEST(Entities, EndWithTheConnectionButThisClientsObjectsGetNewOnes) {
  NetworkedWorld world;
  Badge& mine = world.AddGuest("Ann");
  mine.club = "Chess";
  mine.Sync().quellinTag = "red";
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ben"));
  const engine::Ref<Badge> other = world.Find({7});
  world.Frames(2);
  world.client.Leave();
  world.Frames(2);
  EXPECT_FALSE(other);
  // The object survives the connection, but without an entity until the client enters again.
  EXPECT_FALSE(mine.Sync().EntityState());
  world.client.Take();

  world.client.Enter();
  world.Frames();
  // The second connection brings a new number, 32769 after 32768. The state goes out in full
  // again, with the tag and the club, since the new entity starts with none of it.
  EXPECT_THAT(world.client.Take(),
              ElementsAre(HasSubstr("create 32769"), "update 32769: Tag(red)",
                          "update 32769: WorldPosition((0.00, 0.00, 0.00)), Badge(Ann; 0; Chess), "
                          "Mood(0)"));
}

TEST(Entities, AreRefusedToObjectsThatOnlyAServerMayHave) {
  NetworkedWorld world;
  Badge& forServer = world.AddGuest("Clock", [](sync::QuellinSync& sync) {
    sync.simulationType = sync::SimulationType::ServerSide;
  });
  Badge& lost = world.AddGuest(
      "Lost", [](sync::QuellinSync& sync) { sync.synchronizationChannel = "Nowhere"; });
  world.client.Enter();
  // An object meant for the server alone is switched off on a client. One with an unknown channel
  // stays active but gets no entity, and the reason is logged.
  EXPECT_FALSE(forServer.Owner().IsActive());
  EXPECT_TRUE(lost.Owner().IsActive());
  EXPECT_THAT(world.client.Take(), IsEmpty());
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("unknown channel `Nowhere`")));
}

TEST(Entities, OfASimulatorAreStoodForByTheirObjectsOfTheScene) {
  NetworkedWorld world;
  Badge& clock = world.AddGuest("Clock", [](sync::QuellinSync& sync) {
    sync.simulationType = sync::SimulationType::ServerSide;
    sync.uniquenessType = sync::UniquenessType::NoDuplicates;
    sync.quellinUUID = "clock";
  });
  auto records = world.Guest("The simulator's clock");
  // This id equals the clock's own, which lets the arriving entity take the scene's object instead
  // of a new one.
  records.push_back(world.schema.New(BuiltIn::UniqueID, {world.Text("clock")}));
  world.client.Enter();
  // The second round, with entity 8, shows that the end of entity 7 switches the scene's object
  // off without destroying it, so that the next entity can take it again.
  for (const std::uint32_t entity : {7, 8}) {
    EXPECT_FALSE(clock.Owner().IsActive());
    world.client.Create({entity}, records);
    world.Frames(2);
    EXPECT_EQ(world.Find({entity}), &clock);
    EXPECT_TRUE(clock.Owner().IsActiveInHierarchy());
    EXPECT_EQ(clock.name, "The simulator's clock");
    world.client.Destroy({entity});
    world.Frames(2);
  }
}

}  // namespace
}  // namespace quellin::bridge
