/*
 * Checks what becomes of networked guests when an object, a scene, a client or a connection goes
 * away and perhaps comes back, and who holds authority afterwards. Tests with a Meeting run two
 * scenes against one server and wait with Until, which moves the test clock on frame by frame;
 * tests with a NetworkedWorld play the server themselves through its client and step with Frames.
 * Settings are written to the Guest template before guests are added, because AddGuest copies it.
 * Several tests end by asking that nothing was logged on the way.
 */
#include "quellin/bridge/tests/Meeting.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/sync/NetworkPool.h"

namespace quellin::bridge {
namespace {

using sync::QuellinSync;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

// Gives the sync of the template itself, not of a copy, so a change made here shows in guests that
// AddGuest copies later and not in those already made.
QuellinSync& GuestTemplate() {
  return *engine::Template("templates/Guest")->Get<QuellinSync>();
}

TEST(Leaving, WhoIsCutOffFindsAllAgainWhenHeComesBack) {
  Meeting meeting;
  meeting.Add(meeting.here, "Ann");
  meeting.Add(meeting.there, "Ben");
  const auto bothSee = [&](std::size_t count) {
    return meeting.Until([&] {
      return meeting.here.Badges().size() == count && meeting.there.Badges().size() == count;
    });
  };
  ASSERT_TRUE(bothSee(2));
  core::IClient& client = *meeting.here.bridge->Client();
  // A rate of 1 drops everything in both directions, so neither end can tell the other that the
  // connection is over.
  client.DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
  // 360 frames of 16,667 microseconds make about 6 seconds of test clock; the wait below may add
  // up to 601 frames more.
  meeting.Pass(6 * 60);  // the server notices first
  EXPECT_TRUE(bothSee(1));
  // The network has to work again before Reconnect, or the new attempt would be dropped like the
  // rest.
  client.DebugSetNetworkCondition({});
  client.Reconnect();
  EXPECT_TRUE(bothSee(2));
}

TEST(Leaving, AnObjectMayLeaveItsChildrenWhereTheyAre) {
  Meeting meeting;
  GuestTemplate().preserveChildren = true;
  // The first round switches Ann off, the second destroys her; the hat has to survive both in the
  // same way.
  for (const bool isDestroyed : {false, true}) {
    Badge& ann = meeting.Add(meeting.here, "Ann");
    ann.GetTransform().SetPosition({0, 5, 0});
    const engine::Ref<Badge> hat = &meeting.Add(meeting.here, "Hat", &ann.GetTransform());
    // One above a parent at height 5 is height 6 in the world, and that is the position expected
    // once the parent is gone.
    hat->GetTransform().SetLocalPosition({0, 1, 0});
    // Badges lists inner ones last, so the hat is at the back once both have come. Its name is
    // compared too, because the last badge may still be Ann or a hat without its name yet.
    const auto othersHat = [&]() -> Badge* {
      const auto badges = meeting.there.Badges();
      return badges.empty() || badges.back()->name != "Hat" ? nullptr : badges.back();
    };
    // Waits for the parent as well; otherwise the later check that the hat has none could pass
    // without it ever having had one.
    ASSERT_TRUE(meeting.Until([&] { return othersHat() && othersHat()->GetTransform().Parent(); }));
    const engine::Ref<Badge> same = othersHat();

    isDestroyed ? engine::Destroy(&ann.Owner()) : ann.Owner().SetActive(false);
    // Of Ann and her hat only one badge may be left in the other scene, and the loop below shows
    // that it is the hat.
    ASSERT_TRUE(meeting.Until([&] { return meeting.there.Badges().size() == 1; }));
    // The maker's hat and its counterpart must both be the same objects as before: a hat made anew
    // at the right place would leave these references empty.
    for (const auto& each : {hat, same}) {
      ASSERT_TRUE(each);
      EXPECT_TRUE(each->Owner().IsActiveInHierarchy());
      EXPECT_FALSE(each->GetTransform().Parent());
      EXPECT_EQ(each->GetTransform().Position(), engine::Vector3(0, 6, 0));
    }
    // Clears the hat away so that the next round starts with no badge in the other scene.
    engine::Destroy(&hat->Owner());
    ASSERT_TRUE(meeting.Until([&] { return meeting.there.Badges().empty(); }));
  }
}

TEST(Leaving, AnObjectThatEndsInTheNetworkHasAFrameToSayGoodbye) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ben"));
  const engine::Ref<Badge> ben = world.Find({7});
  ben->Sync().OnNetworkedDestruction.Add(ben.Get(), &Badge::Leave);
  world.client.Destroy({7});
  // Handles the same end a second time. The list below must hold exactly one goodbye, so the event
  // may not be raised twice for one departure.
  ben->Sync().departure.HandleNetworkedDestruction(false);
  // Reading through ben here needs the object to be alive still; only after the next frame is the
  // reference empty.
  EXPECT_THAT(ben->heard, ElementsAre("goodbye"));
  world.Frames();
  EXPECT_FALSE(ben);

  world.client.Create({8}, world.Guest("Cat"));
  // Destroyed on this side while the server still has the entity, which somebody else owns. That
  // logs one line, and as the list is exact, Ben's regular end must have logged none.
  engine::DestroyNow(&world.Find({8})->Owner());
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("was destroyed by non-authority")));
}

TEST(UniqueObjects, OfBothScenesStandForOneEntity) {
  Meeting meeting;
  GuestTemplate().uniquenessType = sync::UniquenessType::NoDuplicates;
  GuestTemplate().quellinUUID = "door";
  const engine::Ref<Badge> here = &meeting.Add(meeting.here, "Door");
  const engine::Ref<Badge> there = &meeting.Add(meeting.there, "Other door");
  // The names start out different, so they can only become equal when one object has taken on the
  // state of the other.
  EXPECT_TRUE(meeting.Until([&] { return here->name == there->name; }));
  // Which of the two wins isn't laid down, so the roles are picked by authority: if the door here
  // has it, ours is here and theirs is there, else the other way round.
  Badge& theirs = here->Sync().HasStateAuthority() ? *there : *here;
  Badge& ours = here->Sync().HasStateAuthority() ? *here : *there;
  EXPECT_FALSE(theirs.Sync().HasStateAuthority());
  ours.size = 5;
  EXPECT_TRUE(meeting.Until([&] { return theirs.size == 5; }));

  // A further object with an ID that this scene already has must be gone after a single frame.
  const engine::Ref<Badge> second = &meeting.Add(meeting.here, "Second door");
  meeting.Pass();
  EXPECT_FALSE(second);

  // Whether an object is on travels from the one with authority to the other, in both directions
  // of the switch.
  ours.Owner().SetActive(false);
  EXPECT_TRUE(meeting.Until([&] { return !theirs.Owner().IsActive(); }));
  ours.Owner().SetActive(true);
  EXPECT_TRUE(meeting.Until([&] { return theirs.Owner().IsActive(); }));
  // One door for each scene: neither the switching nor the second door has left an extra one.
  EXPECT_EQ(meeting.here.Badges().size() + meeting.there.Badges().size(), 2);
  EXPECT_THAT(meeting.lines.Texts(), IsEmpty());
}

TEST(UniqueObjects, OfThisSceneOutliveTheConnectionWhoeverDecidesOverThem) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({6}, world.Guest("Ben"));
  const engine::Ref<Badge> ben = world.Find({6});
  // The hat has a unique ID too, but this scene has no object of its own for it, so it comes and
  // goes with its entity, unlike the bag.
  auto records = world.Guest("Ben's hat", {6});
  records.push_back(world.schema.New(BuiltIn::UniqueID, {world.Text("hat")}));
  world.client.Create({8}, records);
  const engine::Ref<Badge> hat = world.Find({8});

  records = world.Guest("Bag in Ben's hand", {6});
  records.push_back(world.schema.New(BuiltIn::UniqueID, {world.Text("bag")}));
  const engine::Ref<Badge> bag = &world.AddGuest("Bag", [&](QuellinSync& sync) {
    sync.uniquenessType = sync::UniquenessType::NoDuplicates;
    sync.quellinUUID = "bag";
  });
  // The server turns down the bag's own entity as a duplicate first; entity 7, with the same ID,
  // comes after that and must be given to the bag already in the scene.
  world.client.Destroy(bag->Sync().EntityState()->entityID, DestroyReason::DuplicateDestroy);
  world.client.Create({7}, records);
  world.Frames(3);
  ASSERT_EQ(world.Find({7}), bag.Get());
  ASSERT_EQ(bag->GetTransform().Parent(), &ben->GetTransform());
  // Taken while the bag hangs on Ben, to show below that losing this parent doesn't move it.
  const auto place = bag->GetTransform().Position();

  world.client.Leave();
  world.Frames(2);
  EXPECT_FALSE(ben);
  EXPECT_FALSE(hat);
  // The bag belongs to the scene, so it outlives the connection although its last entity came from
  // the server and its parent Ben is destroyed.
  ASSERT_TRUE(bag);
  EXPECT_TRUE(bag->Owner().IsActiveInHierarchy());
  EXPECT_EQ(bag->GetTransform().Position(), place);
  // The last state received is kept, not the name Bag it was made with; the scene object's own
  // name stays Guest.
  EXPECT_EQ(bag->name, "Bag in Ben's hand");
  EXPECT_TRUE(bag->Sync().HasStateAuthority());
  EXPECT_EQ(bag->Owner().name, "Guest");

  // Takes out what the client has gathered so far, so that the check below sees only what follows
  // the new Enter.
  world.client.Take();
  world.client.Enter();
  world.Frames();
  EXPECT_THAT(world.client.Take(), testing::Contains(HasSubstr("Badge(Bag in Ben's hand")));
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST(UniqueObjects, WaitForTheEntityThatWasThereFirst) {
  using Strategy = sync::UniqueObjectReplacementStrategy;
  NetworkedWorld world;
  world.client.Enter();
  std::uint32_t entity = 7;
  // Both strategies must end alike here, with the object kept and tied to the new entity, because
  // that entity arrives within the three frames given.
  for (const Strategy strategy : {Strategy::Replace, Strategy::Destroy}) {
    const engine::Ref<Badge> mine = &world.AddGuest("Ann", [&](QuellinSync& sync) {
      sync.uniquenessType = sync::UniquenessType::NoDuplicates;
      sync.quellinUUID = "door";
      sync.replacementStrategy = strategy;
    });
    world.client.Destroy(mine->Sync().EntityState()->entityID, DestroyReason::DuplicateDestroy);
    auto records = world.Guest("Ben");
    records.push_back(world.schema.New(BuiltIn::UniqueID, {world.Text("door")}));
    // Counted up before use, so the rounds have entities 8 and 9.
    world.client.Create({++entity}, records);
    world.Frames(3);
    ASSERT_TRUE(mine);
    EXPECT_EQ(world.Find({entity}), mine.Get());
    EXPECT_TRUE(mine->Owner().IsActive());
    EXPECT_EQ(mine->name, "Ben");

    // It is one like all others now.
    world.client.Give({entity}, AuthorityType::Full);
    // After leaving and entering again the object must have an entity once more, although its last
    // one was made by the server.
    world.client.Leave();
    world.client.Enter();
    EXPECT_TRUE(mine->Sync().EntityState());
    // Both rounds use the ID door, so this object must be gone before the next one is added.
    engine::DestroyNow(&mine->Owner());
  }
}

TEST(UniqueObjects, ThatAreOffWhenTheirEntityComesStaySoAndAreFoundByItLater) {
  NetworkedWorld world;
  std::uint32_t entity = 7;
  for (const std::string off : {"House", "Door"}) {
    world.client.Enter();
    auto& house = engine::SceneObject::Make("House");
    // Each round has an ID of its own, so a door of the first can't be found by the entity of the
    // second.
    const std::string id = "door off with " + off;
    Badge& door = world.AddGuest("Door", [&](QuellinSync& sync) {
      sync.GetTransform().SetParent(&house.GetTransform());
      sync.uniquenessType = sync::UniquenessType::NoDuplicates;
      sync.quellinUUID = id;
    });
    // Either the parent or the door itself is switched off; the door is inactive in the hierarchy
    // both ways.
    auto& switched = off == "House" ? house : door.Owner();
    switched.SetActive(false);
    // The connection is renewed while the door is off, so the entity with its ID arrives when the
    // door can't answer for it.
    world.client.Leave();
    world.client.Enter();
    auto records = world.Guest("Somebody else's door");
    records.push_back(world.schema.New(BuiltIn::UniqueID, {world.Text(id)}));
    world.client.Create({++entity}, records);
    EXPECT_TRUE(world.AddGuest("Ann").Sync().HasStateAuthority());
    world.Frames(3);
    // The arrival of an entity may not switch on what this scene has switched off.
    EXPECT_FALSE(switched.IsActive()) << off;
    // No frame passes between this and the next check: switching on must tie the door to the
    // waiting entity at once.
    switched.SetActive(true);
    EXPECT_EQ(world.Find({entity}), &door) << off;
    EXPECT_EQ(door.name, "Somebody else's door");
    world.client.Leave();
  }
}

TEST(UniqueObjects, MayBeOnForOneAndOffForAnother) {
  Meeting meeting;
  GuestTemplate().uniquenessType = sync::UniquenessType::NoDuplicates;
  GuestTemplate().lifetimeType = sync::LifetimeType::Persistent;
  GuestTemplate().orphanedBehavior = sync::OrphanedBehavior::AutoAdopt;
  GuestTemplate().authorityTransferConfig = sync::AuthorityTransferConfig::Request;
  const auto addTo = [&](const Meeting::Side& side, const std::string& id) {
    // Room and lamp have to be made in the scene of the given side, so that scene is the active
    // one until the function returns.
    const sync::ActiveSceneScope scope(side.scene);
    auto& room = engine::SceneObject::Make("Room");
    // Off before the lamp is hung into it, so the lamp doesn't become active in the hierarchy
    // until open is called.
    room.SetActive(false);
    return engine::Ref(&meeting.AddGuest("Lamp", [&](QuellinSync& sync) {
      sync.GetTransform().SetParent(&room.GetTransform());
      sync.quellinUUID = id;
    }));
  };
  // Switches the room and not the lamp, whose own switch stays on all the time.
  const auto open = [](const engine::Ref<Badge>& lamp, bool isOpen) {
    lamp->GetTransform().Parent()->Owner().SetActive(isOpen);
  };
  // In the first round the other scene has its lamp, still closed, before this one opens; in the
  // second it is added 20 frames after that.
  for (const std::string id : {"there from the start", "loaded later"}) {
    const auto here = addTo(meeting.here, id);
    engine::Ref<Badge> there;
    if (id == "there from the start") there = addTo(meeting.there, id);
    open(here, true);
    here->size = 1;
    meeting.Pass(20);
    if (!there) there = addTo(meeting.there, id);
    open(there, true);
    EXPECT_TRUE(meeting.Until([&] { return there && there->size == 1; })) << id;

    open(here, false);
    // Closing the room here hands authority to the side where the lamp is still on.
    ASSERT_TRUE(meeting.Until([&] { return there->Sync().HasStateAuthority(); })) << id;
    // Changed while the lamp here is off with its old size 1. On opening it must take over the 2
    // and not bring back its 1.
    there->size = 2;
    meeting.Pass(20);
    open(here, true);
    EXPECT_TRUE(meeting.Until([&] { return here->size == 2; })) << id;
    EXPECT_TRUE(there->Owner().IsActiveInHierarchy()) << id;
  }
  EXPECT_THAT(meeting.lines.Texts(), IsEmpty());
}

// Sets the template only, so it has to be called before the guests it is meant for are added.
void MakeShared(sync::OrphanedBehavior behavior) {
  GuestTemplate().uniquenessType = sync::UniquenessType::NoDuplicates;
  GuestTemplate().lifetimeType = sync::LifetimeType::Persistent;
  GuestTemplate().orphanedBehavior = behavior;
  GuestTemplate().authorityTransferConfig = sync::AuthorityTransferConfig::Request;
}

TEST(SharedThings, AreGoneForAllWhenTheirMakerThrowsThemAway) {
  Meeting meeting;
  // AutoAdopt makes this demanding: the other side could keep what its maker drops, so throwing
  // away has to be told from merely leaving.
  MakeShared(sync::OrphanedBehavior::AutoAdopt);
  const std::vector<std::pair<std::string, std::function<void(Badge&)>>> ways = {
      {"destroyed", [](Badge& crate) { engine::Destroy(&crate.Owner()); }},
      {"off first",
       [](Badge& crate) {
         crate.Owner().SetActive(false);
         engine::Destroy(&crate.Owner());
       }},
      {"off a frame before",
       [&](Badge& crate) {
         crate.Owner().SetActive(false);
         meeting.Pass();
         engine::Destroy(&crate.Owner());
       }},
      {"off for long",
       [&](Badge& crate) {
         crate.Owner().SetActive(false);
         meeting.Pass(60);
         engine::Destroy(&crate.Owner());
       }},
      {"given back",
       [](Badge& crate) { crate.Sync().quellinSyncConfig->ReleaseInstance(crate.Sync()); }},
      {"while the other has it off",
       [&](Badge& crate) {
         // Refers to the other side's object, which may be gone by the time it is to be switched
         // on again; hence the test of the reference below.
         const engine::Ref same = &meeting.there.Badges().at(0)->Owner();
         same->SetActive(false);
         meeting.Pass(30);
         engine::Destroy(&crate.Owner());
         meeting.Pass(30);
         if (same) same->SetActive(true);
       }},
  };
  // Counts roots of every kind, so leftovers without a badge would show as well.
  const std::size_t roots = meeting.there.scene.Roots().size();
  for (const auto& [how, throwAway] : ways) {
    Badge& crate = meeting.Add(meeting.here, "Crate");
    ASSERT_TRUE(meeting.Until([&] { return meeting.there.Badges().size() == 1; })) << how;
    throwAway(crate);
    // Two seconds of test clock, so that an object which comes back after a while is caught too.
    meeting.Pass(120);
    EXPECT_THAT(meeting.here.Badges(), IsEmpty()) << how;
    EXPECT_THAT(meeting.there.Badges(), IsEmpty()) << how;
    EXPECT_EQ(meeting.there.scene.Roots().size(), roots) << how << ": nothing piles up";
  }
  // A newcomer gets what the room still holds. If a crate had only been hidden from the first two,
  // it would turn up here.
  const auto eve = meeting.MakeSide("Eve");
  eve.bridge->Connect(meeting.room);
  ASSERT_TRUE(meeting.Until([&] { return eve.bridge->IsConnected(); }));
  meeting.Pass(60);
  EXPECT_THAT(eve.Badges(), IsEmpty());
  EXPECT_THAT(meeting.lines.Texts(), IsEmpty());
}

TEST(SharedThings, StayWithTheirMakerWhoHasThemOffUntilSomebodyAsksForThem) {
  Meeting meeting;
  for (const auto behavior :
       {sync::OrphanedBehavior::DoNothing, sync::OrphanedBehavior::AutoAdopt}) {
    MakeShared(behavior);
    const engine::Ref<Badge> here = &meeting.Add(meeting.here, "Door");
    ASSERT_TRUE(meeting.Until([&] { return meeting.there.Badges().size() == 1; }));
    const engine::Ref<Badge> there = meeting.there.Badges().at(0);
    here->Owner().SetActive(false);
    meeting.Pass(30);
    // Being off doesn't end the maker's say: the change must still reach the other side, under
    // DoNothing as under AutoAdopt.
    here->size = 3;
    EXPECT_TRUE(meeting.Until([&] { return there->size == 3; }));
    EXPECT_TRUE(here->Sync().HasStateAuthority());
    EXPECT_FALSE(here->Sync().IsOrphaned());

    // Sent to the holder of authority only, so it is heard here just because the switched-off
    // object still holds it.
    there->Sync().commands.SendCommand(&Badge::Greet, MessageTarget::StateAuthorityOnly, "Hello");
    EXPECT_TRUE(meeting.Until([&] { return !here->heard.empty(); }));
    there->Sync().RequestAuthority(AuthorityType::Full);
    ASSERT_TRUE(meeting.Until([&] { return there->Sync().HasStateAuthority(); }));
    there->size = 4;
    meeting.Pass(30);
    here->Owner().SetActive(true);
    // Checked without a frame in between: the size set by the new holder must be there as soon as
    // the door is on.
    EXPECT_EQ(here->size, 4);
    engine::Destroy(&there->Owner());
    EXPECT_TRUE(meeting.Until([&] { return !here && !there; }));
  }
  EXPECT_THAT(meeting.lines.Texts(), IsEmpty());
}

TEST(SharedThings, OfASceneThatSomebodyClosesStayForTheOthersAndAreThereWhenItOpensAgain) {
  Meeting meeting;
  MakeShared(sync::OrphanedBehavior::AutoAdopt);
  const auto open = [&](const Meeting::Side& side) {
    const engine::Scene room = engine::Scenes::Make("Room");
    // The new room is a scene apart from the side's own, so it is registered with the bridge
    // before the lamp starts in it.
    sync::QuellinBridgeStore::RegisterBridge(*side.bridge, room, false);
    const sync::ActiveSceneScope scope(room);
    Badge& lamp = meeting.AddGuest("Lamp", [](auto& sync) { sync.quellinUUID = "lamp"; });
    return std::pair(room, engine::Ref(&lamp));
  };
  auto [hereRoom, here] = open(meeting.here);
  here->size = 1;
  // Gives the first lamp time to reach the server with size 1 before the other side opens its own.
  meeting.Pass(20);
  const auto there = open(meeting.there).second;
  ASSERT_TRUE(meeting.Until([&] { return there->size == 1; }));
  for (int i = 0; i < 2; ++i) {
    // Forget doesn't wait for the unloading; the next line does, until the lamp is gone here and
    // the other side has authority.
    engine::Scenes::Unload(hereRoom).Forget();
    ASSERT_TRUE(meeting.Until([&] { return !here && there->Sync().HasStateAuthority(); })) << i;
    // 5 in the first round and 6 in the second, so an old value can't pass for the new one.
    there->size = 5 + i;
    meeting.Pass(60);
    std::tie(hereRoom, here) = open(meeting.here);
    EXPECT_TRUE(meeting.Until([&] { return here && here->size == 5 + i; })) << i;
    EXPECT_TRUE(there && there->Owner().IsActiveInHierarchy()) << i;
    // Now it is this client that decides, and leaves.
    here->Sync().RequestAuthority(AuthorityType::Full);
    EXPECT_TRUE(meeting.Until([&] { return here->Sync().HasStateAuthority(); })) << i;
  }
  EXPECT_THAT(meeting.lines.Texts(), IsEmpty());
}

TEST(Connections, AreListedAndGetMessages) {
  Meeting meeting;
  const auto& guest = GuestTemplate().quellinSyncConfig;
  GuestTemplate().authorityTransferConfig = sync::AuthorityTransferConfig::NotTransferable;
  for (const auto* side : {&meeting.here, &meeting.there}) {
    // The constructor has already connected both bridges with client connections turned off, so
    // they leave, are changed and connect again.
    side->bridge->Disconnect();
    side->bridge->enableClientConnections = true;
    side->bridge->ClientConnectionEntry = guest;
    side->bridge->Client()->Reconnect();
  }
  auto& connections = *meeting.here.bridge->ClientConnections();
  auto& others = *meeting.there.bridge->ClientConnections();
  ASSERT_TRUE(meeting.Until(
      [&] { return connections.GetAll().size() == 2 && others.GetAll().size() == 2; }));
  const auto other = connections.GetOther(ConnectionType::Client).at(0);
  EXPECT_EQ(other->clientId, others.GetMine()->clientId);
  EXPECT_EQ(connections.Get(meeting.here.bridge->ClientID()), connections.GetMine());
  EXPECT_FALSE(connections.GetSimulator());

  const engine::Ref<Badge> receiver = others.GetMine()->sync->Owner().Get<Badge>();
  EXPECT_TRUE(connections.SendMessage(connections.GetOther(), &Badge::Greet,
                                      MessageTarget::StateAuthorityOnly, "Hello"));
  EXPECT_TRUE(meeting.Until([&] { return !receiver->heard.empty(); }));
  EXPECT_THAT(receiver->heard, ElementsAre("Hello"));

  // Shows that an object for a connection goes with its own client: it stays when the other one
  // leaves and ends when this one does.
  const engine::Ref<Badge> mine = connections.GetMine()->sync->Owner().Get<Badge>();
  meeting.there.bridge->Disconnect();
  EXPECT_TRUE(meeting.Until([&] { return connections.GetAll().size() == 1; }));
  EXPECT_TRUE(mine);
  meeting.here.bridge->Disconnect();
  EXPECT_TRUE(meeting.Until([&] { return !mine && !receiver; }));
  EXPECT_THAT(connections.GetAll(), IsEmpty());
  EXPECT_THAT(meeting.lines.Texts(), IsEmpty());
}

TEST(Connections, TakeOverTheObjectsOfEarlierOnesFromAPool) {
  Meeting meeting;
  const auto& guest = GuestTemplate().quellinSyncConfig;
  guest->objectInstantiator.reset(new sync::NetworkPool, engine::Expiring());
  GuestTemplate().authorityTransferConfig = sync::AuthorityTransferConfig::NotTransferable;
  const auto makeSide = [&](const std::string& name) {
    return meeting.MakeSide(name, [&](QuellinBridge& made) {
      made.enableClientConnections = true;
      made.ClientConnectionEntry = guest;
    });
  };
  const auto ann = makeSide("Ann"), ben = makeSide("Ben");
  // The Meeting's own two sides leave, so that Ann and Ben are alone and each sees exactly one
  // other.
  meeting.here.bridge->Disconnect();
  meeting.there.bridge->Disconnect();
  // Being listed isn't enough: the connection must have its object, and that object must be in
  // sync.
  const auto seesTheOther = [](const Meeting::Side& side) {
    const auto others = side.bridge->ClientConnections()->GetOther();
    return others.size() == 1 && others[0]->sync && others[0]->sync->IsBeingSynced();
  };
  for (const auto* side : {&ann, &ben}) side->bridge->Connect(meeting.room);
  // From the second round on, Ben returns after an object of his has been given up, so the pool
  // can have one to hand out again.
  for (int times = 0; times < 3; ++times) {
    ASSERT_TRUE(meeting.Until([&] { return seesTheOther(ann) && seesTheOther(ben); })) << times;
    const auto before = ann.bridge->ClientConnections()->GetOther().at(0);
    ben.bridge->Disconnect();
    // The old connection must let go of its object, or it would point to one that the pool may
    // give to Ben's next connection.
    EXPECT_TRUE(meeting.Until([&] { return !before->sync; }));
    ben.bridge->Reconnect();
  }
  EXPECT_THAT(meeting.lines.Texts(), IsEmpty());
}

}  // namespace
}  // namespace quellin::bridge
