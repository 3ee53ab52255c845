/*
 * Checks where networked objects end up: under which parent, on which physics body, as which child
 * of a template and around which floating origin. The tests build a ToyWorld and play the server
 * through world.client: Create, Update and Give bring in what others decide, Frames lets the
 * bridge act on it, and Take hands out and forgets the messages sent so far. Objects added locally
 * get entity numbers from 32768 on, while received ones carry the small numbers that a test picks.
 * A Take ahead of the step under test drops the messages of the setup, which would otherwise spoil
 * the exact lists.
 */
#include "engine/physics/Rigidbody2D.h"
#include "quellin/bridge/tests/ToyWorld.h"
#include "quellin/sync/ComponentActions.h"

namespace quellin::bridge {
namespace {

using engine::Vector3;
using sync::FloatingOriginMode;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

interpolation::Text Text(const std::string& text) {
  return std::make_shared<const std::string>(text);
}

// The toy's place is sent relative to its new parent. The toy stands at (0, 0, 2) and the hand at
// x = 11, one beyond the doll's 10, so the local x is 0 - 11 = -11. The parent message names the
// doll, since that is the entity, and the node's path 1,0 leads from it down to the hand.
TEST(NetworkedParent, IsSentByWhoeverDecides) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& doll = world.AddToy({10, 0, 0});
  QuellinSync& toy = world.AddToy({0, 0, 2});
  world.Frames();
  world.client.Take();

  std::vector<QuellinSync*> sent;
  toy.parent.DidSendConnectedEntity.Add([&](QuellinSync* parent) { sent.push_back(parent); });
  toy.GetTransform().SetParent(doll.GetTransform().Find("Arm/Hand"));
  world.Frames();
  EXPECT_THAT(
      world.client.Take(),
      ElementsAre(
          "update 32769: ConnectedEntity(32768; (1.00, 0.00, 0.00); (0.00, 0.00, 0.00, 1.00); "
          "(0.00, 0.00, 0.00))",
          AllOf(HasSubstr("WorldPosition((-11.00, 0.00, 2.00))"), HasSubstr("Node(1,0; 1)"))));
  // A parent and a place that stay as they are must not be sent again, however many frames pass.
  world.Frames(30);
  EXPECT_THAT(world.client.Take(), IsEmpty());

  // Without a parent the place counts in the world again. The removal of component 6, the parent,
  // is therefore followed by a new position: (0, 0, 2), where the toy stood all along.
  toy.GetTransform().SetParent(nullptr);
  world.Frames();
  const auto told = world.client.Take();
  EXPECT_EQ(told.at(0), "remove from 32769: 6");
  EXPECT_THAT(told.at(1), HasSubstr("WorldPosition((0.00, 0.00, 2.00))"));
  // The event came once for each change, with null for the release.
  EXPECT_THAT(sent, ElementsAre(&doll, nullptr));
}

TEST(NetworkedParent, IsFollowedByTheOthers) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& toy = world.ReceiveToy({8}, AuthorityType::None, {0, 0, 2});
  // Parent, local place and node travel in one update, so the toy never has the new parent
  // together with the old place.
  const auto hang = [&](Entity parent, const Vector3& place, const std::string& path, int count) {
    world.client.Update({8}, {world.schema.New(6, {parent}), world.schema.New(0, {place}),
                              world.schema.New(ToyWorld::kNode, {Text(path), count})});
    world.Frames();
  };
  // Entity 7 does not exist yet. The toy has to keep the wish and join the doll once that arrives,
  // without a further update about the toy.
  hang({7}, {0, 1, 0}, "1,0", 1);
  EXPECT_FALSE(toy.GetTransform().Parent()) << "the doll is not there yet";

  QuellinSync& doll = world.ReceiveToy({7}, AuthorityType::None, {10, 0, 0});
  world.Frames();
  EXPECT_EQ(toy.GetTransform().Parent(), doll.GetTransform().Find("Arm/Hand"));
  // The doll's 10, the hand's 1 and the toy's own (0, 1, 0) add up to (11, 1, 0). When the doll
  // moves to 20, the toy follows to 21 without an update of its own.
  EXPECT_EQ(toy.GetTransform().Position(), Vector3(11, 1, 0));
  world.client.Update({7}, {world.schema.New(0, {Vector3{20, 0, 0}})});
  world.Frames();
  EXPECT_EQ(toy.GetTransform().Position(), Vector3(21, 1, 0));

  // An empty path stands for the doll itself and not for something below it.
  hang({7}, {0, 3, 0}, "", 2);
  EXPECT_EQ(toy.GetTransform().Parent(), &doll.GetTransform());
  // The last argument lists components to remove. As 6 goes in the same update, the new place is
  // one in the world: x is 5, not 20 + 5.
  world.client.Update({8}, {world.schema.New(0, {Vector3{5, 0, 0}})}, {6});
  world.Frames();
  EXPECT_FALSE(toy.GetTransform().Parent());
  EXPECT_EQ(toy.GetTransform().Position(), Vector3(5, 0, 0));
}

// Covers two parents that cannot be used: the toy itself, and one that comes without a node to say
// where to hang. Neither may be applied or logged.
TEST(NetworkedParent, ThatCannotBeDoesNoHarmToWhoeverIsGivenTheObject) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& doll = world.ReceiveToy({7});
  const auto node = world.schema.New(ToyWorld::kNode, {Text(""), 1});
  const struct {
    const char* what;
    Entity toy, parent;
    bool hasPath;
  } cases[] = {{"itself", {8}, {8}, true}, {"without a path", {9}, {7}, false}};
  for (const auto& [what, entity, parent, hasPath] : cases) {
    QuellinSync& toy = world.ReceiveToy(entity);
    std::vector records{world.schema.New(6, {parent})};
    if (hasPath) records.push_back(node);
    world.client.Update(entity, records);
    // Authority comes before a frame has passed, so the parent is still waiting to be resolved
    // when the toy becomes this client's own.
    world.client.Give(entity, AuthorityType::Full);
    world.Frames(2);
    EXPECT_FALSE(toy.GetTransform().Parent()) << what;

    // Now the toy gets a parent that works. When authority goes away again, what was refused
    // earlier must not undo it.
    toy.GetTransform().SetParent(&doll.GetTransform());
    world.Frames();
    world.client.Give(entity, AuthorityType::None);
    world.Frames();
    EXPECT_EQ(toy.parent.ConnectedEntity(), &doll) << what;
  }
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST(NetworkedParent, MayChangePlacesWithItsChild) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ann"));
  world.client.Create({8}, world.Guest("Ben", {7}));
  // For a moment each guest names the other as its parent: 8 hangs below 7 since it was created,
  // and this update puts 7 below 8. The next update breaks the circle before a frame passes, so
  // the order in which the two are applied must not matter.
  world.client.Update({7}, {world.schema.New(6, {Entity{8}})});
  world.client.Update({8}, {}, {6});
  world.Frames();
  EXPECT_EQ(world.Find({7})->GetTransform().Parent(), &world.Find({8})->GetTransform());
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST(NetworkedBody, IsMovedAsItsModeSays) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& toy = world.ReceiveToy({7});
  // Two frames of 0.02 seconds give physics the time to carry out a move that was asked for in the
  // first.
  const auto receive = [&](float x) {
    world.client.Update({7}, {world.schema.New(0, {Vector3{x, 0, 0}})});
    world.Frames(2, 0.02);
    return toy.Body()->Position().x;
  };
  toy.rigidbodyUpdateMode = sync::RigidbodyMode::Interpolated;
  EXPECT_EQ(receive(1), 1);
  world.client.Update({7}, {world.schema.New(0, {Vector3{2, 0, 0}})});
  world.Frames(1, 0.001);  // the body is to move in the next physics step
  // The origin shifts while a move to x = 2 is waiting. The body stands at 1 and has to show 1 -
  // 100 = -99; if the old target were kept, it would jump to 2. One step later the target, counted
  // from the new origin, is reached: 2 - 100 = -98.
  world.bridge.floatingOriginManager()->SetFloatingOrigin({100, 0, 0});
  world.Frames(1, 0.02);
  EXPECT_EQ(toy.Body()->Position().x, -99) << "where it was to go is no longer there";
  world.Frames(1, 0.02);
  EXPECT_EQ(toy.Body()->Position().x, -98);

  struct Mover : engine::Component {
    Vector3 place;
    void Note(Vector3 position) { place = position; }
  };
  auto& mover = world.Add<Mover>();
  toy.OnRigidbody3DPositionUpdate.Add(&mover, &Mover::Note);
  // In this mode the body is left alone and listeners are told the place instead. The body stays
  // at -98 while the mover hears 3 - 100 = -97.
  toy.rigidbodyUpdateMode = sync::RigidbodyMode::Manual;
  EXPECT_EQ(receive(3), -98);
  EXPECT_EQ(mover.place.x, -97);
  // A wired listener names its method as text. Once it calls MovePosition on the body, the body
  // moves again, to 4 - 100 = -96.
  toy.OnRigidbody3DPositionUpdate.Wired().push_back({.target = toy.Body(), .call = "MovePosition"});
  EXPECT_EQ(receive(4), -96);
}

TEST(NetworkedBody, ThatIsFlatHearsOfXYAndOneAngle) {
  struct Mover : engine::Component {
    engine::Vector2 place;
    float angle = 0;
    void Move(engine::Vector2 position) { place = position; }
    void Turn(float degrees) { angle = degrees; }
  };
  ToyWorld world;
  // The template is changed before a toy is received, so the toy comes with the flat body in place
  // of the one it had.
  engine::SceneObject& original = *engine::Template("templates/Toy");
  engine::DestroyNow(original.Get<engine::Rigidbody>());
  auto& body = original.Add<engine::Rigidbody2D>();
  original.Add<sync::KinematicRigidbody2DComponentAction>().component = &body;
  world.client.Enter();
  QuellinSync& toy = world.ReceiveToy({7}, AuthorityType::None, {0, 0, 9});
  const auto receive = [&](const Vector3& place) {
    world.client.Update({7}, {world.schema.New(0, {place}),
                              world.schema.New(1, {engine::Quaternion::Euler(0, 0, 90)})});
    world.Frames(2, 0.02);
  };
  auto& mover = world.Add<Mover>();
  toy.OnRigidbody2DPositionUpdate.Add(&mover, &Mover::Move);
  toy.OnRigidbody2DRotationUpdate.Add(&mover, &Mover::Turn);
  toy.OnRigidbody2DPositionUpdate.Wired().push_back({.target = toy.Body(), .call = "MovePosition"});
  toy.OnRigidbody2DRotationUpdate.Wired().push_back({.target = toy.Body(), .call = "MoveRotation"});
  toy.rigidbodyUpdateMode = sync::RigidbodyMode::Manual;
  // The update says z = 0, yet the body keeps the 9 it was created with: a flat body takes only x
  // and y, and of the rotation only the angle around z.
  receive({1, 2, 0});
  EXPECT_EQ(mover.place, engine::Vector2(1, 2));
  EXPECT_NEAR(mover.angle, 90, 0.01f);
  EXPECT_EQ(toy.Body()->Position(), Vector3(1, 2, 9));
  EXPECT_NEAR(EulerAngles(toy.Body()->Rotation()).z, 90, 0.01f);

  toy.rigidbodyUpdateMode = sync::RigidbodyMode::Interpolated;
  receive({3, 4, 0});
  EXPECT_TRUE(toy.Body()->isKinematic);
  EXPECT_EQ(toy.Body()->Position(), Vector3(3, 4, 9));
}

// The box holds eight octets of ids, four for each child in turn: the first four belong to the
// ball, the last four to the doll. A child entity says which one it is with the same octets as
// text, such as 0A-1B-2C-3D. The doll's entity arrives first here, so the match must go by id and
// not by arrival.
TEST(TemplateSyncGroup, LetsEachChildStandForTheSameEntityEverywhere) {
  ToyWorld world;
  world.client.Enter();
  const auto ids = std::make_shared<std::vector<std::uint8_t>>(
      std::vector<std::uint8_t>{0x0A, 0x1B, 0x2C, 0x3D, 0xFF, 0, 0, 1});
  world.client.Create({7}, {world.schema.New(0, {Vector3()}), world.AssetId("box"),
                            world.schema.New(ToyWorld::kIds, {ids})});
  world.Frames(2);
  const auto& box = world.bridge.EntityIdToSceneObject({7})->GetTransform();
  const auto receiveChild = [&](Entity entity, const std::string& id) {
    world.client.Create(entity, {world.schema.New(0, {Vector3()}), world.AssetId("toy", true),
                                 world.schema.New(7, {Text(id)})});
    world.Frames(2);
    return world.bridge.EntityIdToSceneObject(entity);
  };
  EXPECT_EQ(receiveChild({8}, "FF-00-00-01"), &box.Find("Doll")->Owner());
  EXPECT_EQ(receiveChild({9}, "0A-1B-2C-3D"), &box.Find("Ball")->Owner());
}

// The entities arrive from the innermost outwards: 9 names 8 as its parent before 8 exists. It
// must still get its object, and this client must send nothing about it.
TEST(TemplateSyncGroup, LetsAChildKeepItsEntityThatCameBeforeItsParents) {
  ToyWorld world;
  world.client.Enter();
  const auto ids = std::make_shared<std::vector<std::uint8_t>>(
      std::vector<std::uint8_t>{1, 1, 1, 1, 2, 2, 2, 2});
  world.client.Create({7}, {world.schema.New(0, {Vector3()}), world.AssetId("box"),
                            world.schema.New(ToyWorld::kIds, {ids})});
  const auto receiveChild = [&](Entity entity, const std::string& id, Entity parent) {
    world.client.Create(entity, {world.schema.New(0, {Vector3()}), world.AssetId("toy", true),
                                 world.schema.New(7, {Text(id)}), world.schema.New(6, {parent})});
    world.Frames(3);
  };
  receiveChild({9}, "01-01-01-01", {8});
  receiveChild({8}, "02-02-02-02", {7});
  ASSERT_TRUE(world.bridge.GetQuellinSyncForEntity({9}));
  EXPECT_THAT(world.client.Take(), IsEmpty());
}

TEST(TemplateSyncGroup, IsNoWayToTheNextObjectThatJoins) {
  ToyWorld world;
  world.client.Enter();
  const auto place = world.schema.New(0, {Vector3()});
  // This entity claims to be a child of a template but has no id to match. It must not be left
  // waiting for the next object, or a guest or toy added here would take it over and lack
  // authority.
  world.client.Create({7}, {place, world.AssetId("toy", true)});
  EXPECT_TRUE(world.AddGuest().Sync().HasStateAuthority());
  EXPECT_TRUE(world.AddToy().HasStateAuthority());
  EXPECT_EQ(world.ReceiveToy({8}).EntityState()->entityID, Entity{8});
}

TEST(FloatingOrigin, LeavesEverythingAtItsPlaceInTheWorld) {
  ToyWorld world;
  auto& origin = *world.bridge.floatingOriginManager();
  EXPECT_FALSE(origin.SetFloatingOrigin({1, 0, 0})) << "without a connection";
  world.client.Enter();
  QuellinSync& mine = world.AddToy({1, 0, 0});
  QuellinSync& theirs = world.ReceiveToy({7}, AuthorityType::None, {2, 0, 0});
  QuellinSync& worn = world.AddToy({1, 5, 0});
  worn.GetTransform().SetParent(&mine.GetTransform());
  // Its mode keeps the player at x = 3 in the scene, so its place in the world moves from 3 to
  // 103.
  QuellinSync& player = world.AddToy({3, 0, 0});
  player.floatingOriginMode = FloatingOriginMode::MoveWithFloatingOrigin;
  world.Frames();
  world.client.Take();

  EXPECT_TRUE(origin.SetFloatingOrigin({100, 0, 0}));
  EXPECT_EQ(mine.GetTransform().Position(), Vector3(-99, 0, 0));
  EXPECT_EQ(theirs.GetTransform().Position(), Vector3(-98, 0, 0));
  // The worn toy moves only because its parent does. Its local place (0, 5, 0) does not change,
  // which is why 32769 is missing from the messages below.
  EXPECT_EQ(worn.GetTransform().Position(), Vector3(-99, 5, 0));
  EXPECT_EQ(player.GetTransform().Position(), Vector3(3, 0, 0));
  EXPECT_THAT(world.client.Take(),
              testing::UnorderedElementsAre("update 32768: WorldPosition((-99.00, 0.00, 0.00))",
                                            "update 32770: WorldPosition((3.00, 0.00, 0.00))"));
  // A frame later the last received position must not be applied as if it still counted from the
  // old origin, which would put the object back at 2.
  world.Frames();
  EXPECT_EQ(theirs.GetTransform().Position(), Vector3(-98, 0, 0));

  // A float could still hold 2e38, so the limit lies below what the type allows. The refused call
  // leaves the origin at 100.
  EXPECT_THROW(origin.SetFloatingOrigin({2e38, 0, 0}), std::out_of_range);
  EXPECT_TRUE(origin.GetFloatingOrigin().Equals({100, 0, 0}));
}

}  // namespace
}  // namespace quellin::bridge
