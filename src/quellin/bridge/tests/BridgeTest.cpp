/*
 * Drives a bridge with a fake client through frames, and checks when the client is stepped, how
 * connecting and admitting work and which scene the bridge stands for. The tests change the
 * client's state directly, then read what the bridge asked of it with Take, which also empties
 * that record, and what was logged from world.lines. Where log lines are compared as a whole list,
 * an unexpected extra line fails the test too.
 */
#include "engine/loop/Clock.h"
#include "engine/scene/SceneList.h"
#include "quellin/bridge/QuellinScene.h"
#include "quellin/bridge/tests/NetworkedWorld.h"

namespace quellin::bridge {
namespace {

using testing::ElementsAre, testing::IsEmpty, testing::HasSubstr;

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
  // A frame of 0.02 seconds brings one physics step here, so each part shows up once. Without a
  // connection the client is still told to send but not to receive.
  world.Frames(1, 0.02);
  EXPECT_EQ(steps, "physics frame late send ");  // not connected

  steps.clear();
  world.client.state = wire::ConnectionState::Connecting;
  world.Frames(1, 0.02);
  // While connecting, the client receives once a frame, ahead of the components' own frame.
  EXPECT_EQ(steps, "physics receive frame late send ");

  steps.clear();
  world.client.Enter();
  world.Frames(1, 0.02);
  // Once connected it also receives ahead of the physics step, so that physics works with what has
  // just arrived.
  EXPECT_EQ(steps, "receive physics receive frame late send ");
}

TEST(Bridge, KeepsGameTimeInStepWithTheServerUnlessToldOtherwise) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.clock.SetServerSimulationFrame(100, {});
  world.Frames(2);
  // The server's frame leaps from 100 to 150 while two frames pass here. This side is then behind,
  // and game time has to run faster than 1 to catch up.
  world.client.clock.SetServerSimulationFrame(150, {});
  world.Frames(10);
  EXPECT_GT(engine::Clock::TimeScale(), 1);

  // With control switched off, the bridge has to leave a scale set by others alone, here 0.5 over
  // ten frames.
  world.bridge.controlTimeScale = false;
  engine::Clock::SetTimeScale(0.5);
  world.Frames(10);
  EXPECT_EQ(engine::Clock::TimeScale(), 0.5);
}

TEST(Bridge, ThatFailsToReceiveKeepsThoseBehindItWaitingForThatStepAlone) {
  NetworkedWorld world;
  auto& second = dynamic_cast<FakeClient&>(*world.AddBridge().Client());
  world.client.Enter();
  second.Enter();
  int received = 0;
  second.onReceive = [&] { ++received; };
  // The exception ends the receiving step before the second bridge has its turn, so its count
  // stays 0. It is logged rather than thrown out of the frame, and once the handler is gone the
  // next frame serves the second bridge again.
  world.client.onReceive = [] { throw std::runtime_error("bad packet"); };
  world.Frames();
  EXPECT_EQ(received, 0);
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("bad packet")));
  world.client.onReceive = {};
  world.Frames();
  EXPECT_GT(received, 0);
}

TEST(Bridge, ConnectsWithWhatTheEndpointLeavesOpen) {
  NetworkedWorld world;
  RuntimeSettings settings;
  settings.rsVersionOverride = "v7";
  settings.useDebugStreams = true;
  RuntimeSettings::SetInstance(settings);

  // The endpoint names a host and nothing else, so the version "v7" and the debug streams have to
  // come from the shared settings.
  world.bridge.Connect({.host = "1.2.3.4"});
  EXPECT_THAT(world.client.Take(), ElementsAre("connect to 1.2.3.4 as Client"));
  EXPECT_EQ(world.client.LastEndpointData().rsVersion, "v7");
  EXPECT_TRUE(world.client.ConnectionSettings()->useDebugStreams);
  EXPECT_FALSE(world.bridge.IsSimulatorOrHost());

  // Hosting needs a room secret: without one the call throws before anything changes, with one the
  // bridge counts as host.
  EXPECT_THROW(world.bridge.ConnectAsHost({.host = "1.2.3.4"}), std::invalid_argument);
  world.bridge.ConnectAsHost({.host = "1.2.3.4", .roomSecret = "codex"});
  EXPECT_TRUE(world.bridge.IsSimulatorOrHost());
  world.bridge.JoinRoom({});
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("Invalid EndpointData: ")));
  EXPECT_TRUE(world.bridge.IsSimulatorOrHost());  // nothing happened
}

TEST(Bridge, WithoutASchemaStaysOutOfTheNetwork) {
  // Replaces the shared settings, which would otherwise still be those of an earlier test.
  RuntimeSettings::SetInstance({});
  engine::TestWorld world;
  auto& bridge = world.Add<QuellinBridge>();
  // Connecting without a schema logs a refusal instead of throwing, and the frames after it add no
  // further lines.
  bridge.Connect({.host = "1.2.3.4"});
  world.Frames();
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("Network code not found"),
                                               HasSubstr("Bridge is not initialized")));
  EXPECT_FALSE(bridge.IsConnected());
}

/// Listens to a bridge.
struct Listener : engine::Component {
  std::vector<std::string> heard;
  void Connected() {
    heard.push_back("connected");
    // Throws after noting the call, so that the test can show that a failing listener is logged
    // and the later disconnect still gets through.
    throw std::runtime_error("tired");
  }
  void Disconnected(QuellinBridge::Ref, ConnectionCloseReason reason) {
    heard.push_back(TextOf(reason));
  }
  void Validate(const wire::ConnectionValidationRequest& request) {
    // Answers yes to client 7 and no to others, which tells its decision apart from the default.
    request.Respond({.accepted = request.clientID.id == 7});
  }
};

TEST(Bridge, TellsItsListenersOfTheConnection) {
  NetworkedWorld world;
  auto& listener = world.Add<Listener>();
  world.bridge.onConnected.Add(&listener, &Listener::Connected);
  world.bridge.onDisconnected.Add(&listener, &Listener::Disconnected);
  world.client.Enter();
  world.client.Leave(ConnectionCloseReason::KickedByHost);
  EXPECT_THAT(listener.heard, ElementsAre("connected", "KickedByHost"));
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("tired")));
}

TEST(Bridge, OfAHostLetsEverybodyInUnlessSomebodyDecides) {
  NetworkedWorld world;
  const auto isAdmitted = [&](std::uint32_t client) {
    // Starts as false, so a request that nobody answers would count as a refusal. A yes without
    // listeners therefore means that the bridge itself has answered.
    bool accepted = false;
    world.client.OnValidateConnectionRequest.Raise(
        {ClientID(client), {}, [&](const auto& response) { accepted = response.accepted; }});
    return accepted;
  };
  EXPECT_TRUE(isAdmitted(8));
  auto& listener = world.Add<Listener>();
  world.bridge.onValidateConnectionRequest.Add(&listener, &Listener::Validate);
  EXPECT_TRUE(isAdmitted(7));
  EXPECT_FALSE(isAdmitted(8));
  // The listener's registration has to lose its effect with the listener; otherwise client 8 would
  // still be refused or left without an answer.
  engine::DestroyNow(&listener);
  EXPECT_TRUE(isAdmitted(8));
}

TEST(Bridge, ThatIsTheMainOneFollowsTheUserIntoOtherScenes) {
  NetworkedWorld world([](QuellinBridge& bridge) {
    bridge.mainBridge = bridge.enableClientConnections = true;
    bridge.sceneIdentifier = 1;
  });
  EXPECT_EQ(world.client.InitialScene(), 1u);
  // Opens a scene that brings a bridge of its own. After two frames that bridge must be gone,
  // while the main one has taken over its scene number.
  const auto openNext = [&](const std::string& name, std::uint32_t id) {
    engine::Ref<QuellinBridge> next;
    engine::Scenes::Load(name, [&, id] {
      next = &engine::SceneObject::Make("Bridge").Add<QuellinBridge>();
      next->sceneIdentifier = id;
      engine::SceneObject::Make("Scene").Add<QuellinScene>();  // has nothing to do here
    });
    world.Frames(2);
    EXPECT_FALSE(next);
  };
  openNext("Second", 2);
  EXPECT_EQ(world.client.InitialScene(), 2u);
  EXPECT_EQ(QuellinBridge::Find(engine::Scenes::Active()), &world.bridge);

  // Before the connection a change of scene sets the client's initial scene; from here on it goes
  // through the scene manager.
  world.client.Enter();
  openNext("Third", 3);
  EXPECT_TRUE(world.bridge.IsConnected());
  EXPECT_EQ(world.bridge.SceneManager()->GetClientScene(), 3u);
  world.client.Create({7}, world.Guest("Ben"));
  // The object is made in the scene that is open now, not in the one where the main bridge began.
  EXPECT_EQ(world.Find({7})->Owner().GetScene().Name(), "Third");
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST(Bridge, CallsItsSceneByItsNumberInTheProgramsList) {
  engine::Assets::AddMaker("SceneList", [] {
    auto* list = new engine::SceneList;
    // The number is the position in this list, counted from zero: "First" is 0 and "Second" is 1.
    // A scene that isn't listed falls back to the bridge's sceneIdentifier, here 7.
    list->scenes = {"First", "Second"};
    return list;
  });
  NetworkedWorld world([](QuellinBridge& bridge) {
    bridge.mainBridge = bridge.enableClientConnections = bridge.useBuildIndexAsId = true;
    bridge.sceneIdentifier = 7;
  });
  EXPECT_EQ(world.client.InitialScene(), 7u) << "it isn't listed";
  engine::Scenes::Load("Second", [] {
    engine::SceneObject::Make("Bridge").Add<QuellinBridge>().useBuildIndexAsId = true;
  });
  world.Frames(2);
  EXPECT_EQ(world.client.InitialScene(), 1u);
}

TEST(Bridge, LeavesAndComesBackWhenASceneSaysSo) {
  NetworkedWorld world;
  world.client.Enter();
  // Both methods are found by their names as text, so renaming them would break such senders
  // without a compile error.
  world.bridge.Owner().Send("Disconnect");
  world.bridge.Owner().Send("Reconnect");
  EXPECT_THAT(world.client.Take(), ElementsAre("disconnect", "reconnect"));

  // The bridge's object lives on, but the scene no longer leads to it.
  sync::QuellinBridgeStore::DeregisterBridge(engine::Scenes::Active());
  EXPECT_FALSE(QuellinBridge::Find(engine::Scenes::Active()));
}

TEST(Bridge, LeavesTheRoomWhenItsSceneEnds) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Take();
  // Holds the bridge's memory past its destruction, because the client is still read and given a
  // callback below.
  const engine::Hold memory(&world.bridge);
  engine::DestroyNow(&world.bridge.Owner());
  EXPECT_THAT(world.client.Take(), ElementsAre("disconnect"));
  EXPECT_FALSE(QuellinBridge::Find(engine::Scenes::Active()));
  int steps = 0;
  // Counts sends after the end: 0 shows that the frame loop no longer steps this bridge.
  world.client.onSend = [&] { ++steps; };
  world.Frames();
  EXPECT_EQ(steps, 0);
}

}  // namespace
}  // namespace quellin::bridge
