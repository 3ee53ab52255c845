/*
 * Checks how connections and scenes go together. The first tests change scenes under one
 * connection: the bridge tells the server its scene, and objects are brought along or left behind.
 * The SceneLoaderTest ones have a loader that opens a second scene with its own client when the
 * first client connects, and closes it when that leaves. Both clients are fakes there, so a test
 * enters, leaves and fails each of them by hand and lets frames or seconds pass for the loader to
 * react.
 */
#include "engine/physics/LocalPhysics.h"
#include "quellin/bridge/ConnectionEventHandler.h"
#include "quellin/bridge/QuellinLiveQuery.h"
#include "quellin/bridge/QuellinScene.h"
#include "quellin/bridge/SceneUtils.h"
#include "quellin/bridge/tests/Meeting.h"
#include "quellin/foundation/BuiltIn.h"

namespace quellin::bridge {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

TEST(Scenes, TakeOverTheConnectionOfTheOneBefore) {
  Meeting meeting;
  const auto first = meeting.MakeSide(
      "First", [](QuellinBridge& made) { made.mainBridge = made.enableClientConnections = true; });
  meeting.Add(meeting.there, "Ben");
  first.bridge->Connect(meeting.room);
  ASSERT_TRUE(meeting.Until([&] { return first.Badges().size() == 1; }));
  const ClientID client = first.bridge->ClientID();

  // The second side uses the first one's bridge, since the main bridge keeps the connection and
  // the new scene's own bridge only hands over its settings.
  Meeting::Side second{{}, first.bridge};
  engine::Scenes::Load(
      "Second",
      [&] {
        // While the scene is being filled it is the active one, which is the moment to note it.
        second.scene = engine::Scenes::Active();
        engine::SceneObject::Make("Bridge").Add<QuellinBridge>().sceneIdentifier = 2;
      },
      engine::LoadMode::Additive);
  meeting.Pass(2);
  EXPECT_EQ(first.bridge->SceneManager()->GetClientScene(), 2);
  meeting.Add(meeting.there, "Cat");
  Badge& ann = meeting.Add(second, "Ann");
  // Cat and Ann are in the second scene. Ben came before the change and is not counted here, while
  // the other side sees all three.
  EXPECT_TRUE(meeting.Until([&] { return second.Badges().size() == 2; }));
  EXPECT_TRUE(meeting.Until([&] { return meeting.there.Badges().size() == 3; }));
  EXPECT_EQ(ann.Sync().QuellinBridge(), first.bridge);
  EXPECT_EQ(first.bridge->ClientID(), client);
  EXPECT_TRUE(first.bridge->IsConnected());
}

TEST(Scenes, AreToldToTheServerOnceItKnowsTheClient) {
  NetworkedWorld world([](QuellinBridge& bridge) {
    bridge.enableClientConnections = true;
    bridge.createGlobalQuery = false;
  });
  world.client.Enter();
  auto& scenes = *world.bridge.SceneManager();
  scenes.SetClientScene(-1);
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("negative scene index")));
  // The server has not yet given this client its connection entity, so there is nothing to write
  // the scene to. Only the last choice, 4, is sent once that entity arrives; 3 is never told.
  scenes.SetClientScene(3);
  scenes.SetClientScene(4);
  EXPECT_THAT(world.client.Take(), IsEmpty());
  const auto connection = world.schema.New(BuiltIn::Connection, {1u, std::int32_t{0}});
  world.client.Create({7}, {connection}, AuthorityType::Full);
  EXPECT_THAT(world.client.Take(), ElementsAre("update 7: ConnectionScene(4)"));
  scenes.SetClientScene(5);
  EXPECT_THAT(world.client.Take(), ElementsAre("update 7: ConnectionScene(5)"));
  EXPECT_EQ(world.client.InitialScene(), 5u) << "for the next connection";
}

TEST(Scenes, AreChangedWithSomeObjectsAndWithoutOthers) {
  NetworkedWorld world;
  world.client.Enter();
  Badge& mine = world.AddGuest("Ann");
  Badge& left = world.AddGuest("Ben");
  left.Sync().lifetimeType = sync::LifetimeType::Persistent;
  world.client.Create({7}, world.Guest("Cat"));
  Badge& wanted = *world.Find({7});
  world.client.Take();
  // Ann is this client's own and can come along at once. Cat belongs to somebody else and must be
  // requested, and Ben, who stays, must first be given away.
  const auto loading =
      world.bridge.SceneManager()->LoadScene("scenes/Empty", 2, {&mine.Sync(), &wanted.Sync()},
                                             {&left.Sync()}, engine::LoadMode::Additive);
  EXPECT_THAT(world.client.Take(),
              testing::IsSupersetOf({HasSubstr("request State of 7"), HasSubstr("32769")}));
  // Loading waits for the answers of the server, however many frames pass.
  world.Frames(2);
  EXPECT_FALSE(loading.IsDone());
  // The two answers: Cat now belongs to this client and Ben no longer does. Only then can the
  // loading finish.
  world.client.Give({7}, AuthorityType::Full);
  world.client.Give(left.Sync().EntityState()->entityID, AuthorityType::None);
  world.Frames(4);
  ASSERT_TRUE(loading.IsDone());
  EXPECT_EQ(mine.Owner().GetScene(), loading.Result());
  EXPECT_EQ(wanted.Owner().GetScene(), loading.Result());
  EXPECT_NE(left.Owner().GetScene(), loading.Result());
  EXPECT_EQ(world.bridge.InstantiationScene(), loading.Result());
}

TEST(Scenes, AreSearchedEachByItself) {
  NetworkedWorld world;
  Badge& ann = world.AddGuest("Ann");
  Badge& ben = world.AddGuest("Ben");
  ben.Owner().SetActive(false);
  const engine::Scene first = engine::Scenes::Active();
  engine::Scenes::SetActive(engine::Scenes::Make("Other"));
  world.AddGuest("Cat");
  // Without a second argument only active objects are found, so Ben is missing here. Cat is in the
  // other scene and appears in neither result.
  EXPECT_THAT(SceneUtils::FindInScene<Badge>(first), ElementsAre(&ann));
  EXPECT_THAT(SceneUtils::FindInScene(first, engine::Seen::All),
              ElementsAre(&world.bridge.Owner(), &ann.Owner(), &ben.Owner()));
}

/// The bridge of a scene file. The test plays its server.
struct PlayedBridge : QuellinBridge {
  // The client is replaced in the constructor, before the bridge can start to connect with a real
  // one.
  PlayedBridge() { UseClient(std::make_unique<FakeClient>()); }
};
BOOST_DESCRIBE_STRUCT(PlayedBridge, (QuellinBridge), ())

struct SceneLoaderTest : testing::Test {
  // The loader's object stays inactive until all its members are set, so that its components start
  // with them. The type of the played bridge is registered first, because the scene is loaded
  // before the constructor ends.
  SceneLoaderTest() {
    engine::Types::Add<PlayedBridge>().Order(-100);
    auto& object = engine::SceneObject::Make("Loader");
    object.SetActive(false);
    loader = &object.Add<QuellinSceneLoader>();
    loader->sceneName = "scenes/Simulation";
    loader->SetAttach(true);
    handler = &object.Add<ConnectionEventHandler>();
    handler->loader = loader;
    handler->deactivateOnSimulatorConnected = {&engine::SceneObject::Make("Curtain")};
    object.SetActive(true);
    world.client.Connect({.host = "1.2.3.4"}, {}, ConnectionType::Client);
    world.client.Enter();
    world.Frames(3);
  }
  /// Of the loaded scene.
  FakeClient& Client() const {
    // Looked up anew on each call, because the loader may have replaced the scene and its bridge.
    // Throws if the loaded bridge has no fake client.
    return dynamic_cast<FakeClient&>(*QuellinBridge::Find(loader->LoadedScene())->Client());
  }

  NetworkedWorld world;
  QuellinSceneLoader* loader;
  ConnectionEventHandler* handler;
};

TEST_F(SceneLoaderTest, FollowsTheConnectionOfItsOwnScene) {
  const engine::Scene scene = loader->LoadedScene();
  ASSERT_TRUE(scene.IsLoaded());
  // The second client goes to the host of the first, but as a simulator.
  EXPECT_THAT(Client().Take(), ElementsAre("connect to 1.2.3.4 as Simulator"));
  Client().Enter(ClientID(2));
  EXPECT_FALSE(handler->deactivateOnSimulatorConnected.at(0)->IsActive());

  world.client.Leave();
  world.Frames(3);
  EXPECT_FALSE(scene.IsValid());
  world.client.Enter();
  world.Frames(3);
  EXPECT_TRUE(loader->LoadedScene().IsLoaded());

  // No frame passes in between, so loads and unloads overlap. In the end just one loaded scene may
  // remain beside that of the test.
  for (int times = 0; times < 3; ++times) {  // faster than scenes load
    world.client.Leave();
    world.client.Enter();
  }
  world.Frames(20);
  EXPECT_TRUE(loader->LoadedScene().IsLoaded());
  EXPECT_EQ(engine::Scenes::All().size(), 2);
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(SceneLoaderTest, FollowsFromTheMomentThatItIsToldTo) {
  // Attaching again while connected must not load a second scene.
  loader->SetAttach(false);
  loader->SetAttach(true);
  world.Frames(3);
  EXPECT_EQ(engine::Scenes::All().size(), 2) << "it has its scene already";
  world.client.OnConnectionError.Raise(ConnectionDeniedException(ConnectionCloseReason::RoomFull));
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("denied connection")));

  world.client.Leave();
  loader->SetAttach(false);
  world.client.Enter();
  world.Frames(3);
  EXPECT_FALSE(loader->LoadedScene().IsValid());
  // Calls the method by its name, as wired events do. The client is connected already, so the
  // loader has to act on the present state and not wait for the next connection.
  engine::Types::Call(*loader, "attach", {true});
  world.Frames(3);
  EXPECT_TRUE(loader->LoadedScene().IsLoaded());
}

TEST_F(SceneLoaderTest, ACodedOneOpensItsSceneForASecondClient) {
  auto& own = QuellinSceneLoader::CreateInstance().Configure("scenes/Simulation");
  own.Load({.host = "1.2.3.4"});
  world.Frames(3);
  ASSERT_TRUE(own.LoadedScene().IsLoaded());
  EXPECT_NE(own.LoadedScene(), loader->LoadedScene());
  // A loader made in code connects as an ordinary client, unlike that of the fixture.
  EXPECT_EQ(QuellinSceneLoader::Find(own.LoadedScene())->connectionType, ConnectionType::Client);
}

TEST_F(SceneLoaderTest, MayKeepTheBodiesOfItsSceneApart) {
  const auto sharesPhysics = [&] {
    return engine::SharesPhysics(*loader->LoadedScene().Roots().at(0), loader->Owner());
  };
  EXPECT_TRUE(sharesPhysics());
  loader->localPhysicsMode = LocalPhysicsMode::Physics3D;
  // The mode counts when the scene is loaded, so the scene has to go and come back before it
  // shows.
  world.client.Leave();
  world.client.Enter();
  world.Frames(6);
  EXPECT_FALSE(sharesPhysics());
}

TEST_F(SceneLoaderTest, TriesOnceMoreHoweverFewRetriesItsSceneAllows) {
  // Even with no retries allowed, a failed first attempt is followed by one more after about three
  // seconds.
  SceneUtils::FindInScene<QuellinScene>(loader->LoadedScene()).at(0)->maxRetries = 0;
  Client().Take();
  Client().state = wire::ConnectionState::Disconnected;  // the first attempt fails
  world.Seconds(3.1);
  ASSERT_TRUE(loader->LoadedScene().IsLoaded());
  EXPECT_THAT(Client().Take(), ElementsAre(HasSubstr("connect to")));
}

TEST_F(SceneLoaderTest, LeavesConnectingToOthersWhereItsSceneSaysSo) {
  SceneUtils::FindInScene<QuellinScene>(loader->LoadedScene()).at(0)->connect = false;
  Client().Enter();
  world.Frames();
  Client().Take();
  Client().Leave(ConnectionCloseReason::Timeout);
  // Long enough for the attempt that the other tests see after 3.1 seconds. With connect off there
  // is none, and the scene stays loaded.
  world.Seconds(4);
  EXPECT_THAT(Client().Take(), IsEmpty());
  EXPECT_TRUE(loader->LoadedScene().IsLoaded());
}

TEST_F(SceneLoaderTest, LetsItsSceneGoWhenThatCannotConnectAgain) {
  const engine::Scene scene = loader->LoadedScene();
  Client().Enter();
  world.Frames();
  Client().Take();
  // A lost connection is tried again twice, with a pause before each attempt. The scene stays
  // while there is hope and goes a few frames after the second attempt has failed.
  Client().Leave(ConnectionCloseReason::Timeout);
  world.Seconds(3.1);
  EXPECT_THAT(Client().Take(), ElementsAre(HasSubstr("connect to")));
  Client().state = wire::ConnectionState::Disconnected;  // it fails
  world.Seconds(3.1);
  EXPECT_THAT(Client().Take(), ElementsAre(HasSubstr("connect to")));
  EXPECT_TRUE(scene.IsLoaded());
  Client().state = wire::ConnectionState::Disconnected;
  world.Frames(3);
  EXPECT_FALSE(scene.IsValid());
  EXPECT_THAT(world.lines.Texts().back(), HasSubstr("Failed to reconnect"));
}

TEST_F(SceneLoaderTest, LetsItsSceneGoWhenTheServerDoesNotWantIt) {
  const engine::Scene scene = loader->LoadedScene();
  // A refusal is final: the scene goes within three frames, without the pauses and attempts that
  // follow a timeout.
  Client().OnConnectionError.Raise(ConnectionDeniedException(ConnectionCloseReason::RoomFull));
  world.Frames(3);
  EXPECT_FALSE(scene.IsValid());
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("denied connection")));
}

}  // namespace
}  // namespace quellin::bridge
