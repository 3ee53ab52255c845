/*
 * Plays a small rope game between two clients of one server and checks that prediction, rollback
 * and pausing leave both with the same history. Match reconnects both sides with a player
 * template, waits until each sees the other and gives them a common first frame, at which TugOfWar
 * switches itself on. The tests then disturb the network, the connection or the simulation and
 * read what history, news and rollbacks have recorded. The last test does without Match and lets a
 * simulator take over an object whose inputs the other side sets.
 */
#include "quellin/bridge/tests/Meeting.h"
#include "quellin/input/QuellinInputSimulation.h"
#include "quellin/input/tests/Players.h"

namespace quellin::input {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

/// Everybody pulls at a rope as he pleases. Where it ends up depends on every pull and on their
/// order.
class TugOfWar : public QuellinInputSimulation<std::uint64_t> {
 public:
  std::int64_t firstFrame = -1;                   // that the players have agreed on
  std::map<std::int64_t, std::uint64_t> history;  // of the rope
  std::vector<std::string> news;
  int rollbacks = 0;

 protected:
  void OnBeforeSimulate() override {
    // Both copies wait for the same frame number, so both begin there with the rope at 0.
    if (CurrentSimulationFrame() == firstFrame) SetSimulationEnabled(true);
  }
  void SetInputs(QuellinClientConnection& client) override {
    // Integer division holds a mood for some frames, and for a different number with each id: 4
    // frames for client 1, 5 for client 2. Client 1 at frame 100 has mood 25 and pulls with 11.
    const auto mood = CurrentSimulationFrame() / (3 + client.clientId.id);
    InputOf(client)->SetInteger("Pull", static_cast<int>(mood * 7919 % 13));
  }
  void Simulate(std::int64_t frame) override {
    for (const auto& [id, client] : AllClients()) {
      // Pulls of 1 and then 2 take the rope from 0 to 33, the other order to 63. AllClients()
      // therefore has to yield the same order on both sides.
      rope_ = rope_ * 31 + InputOf(*client)->GetInteger("Pull", frame);
    }
    // A frame that is simulated again after a rollback overwrites its entry, so the latest result
    // counts.
    history[frame] = rope_;
  }
  // The rope is the whole state: once Rollback has put it back, the later frames can be simulated
  // again from it and the inputs.
  std::uint64_t CreateState() override { return rope_; }
  void Rollback(std::int64_t, const std::uint64_t& state) override {
    rope_ = state;
    ++rollbacks;
  }
  void OnPauseChange(bool isPaused) override { news.push_back(isPaused ? "pause" : "go on"); }
  void OnClientLeft(QuellinClientConnection&) override { news.push_back("left"); }
  void OnDisconnected() override { news.push_back("disconnected"); }

 private:
  std::uint64_t rope_ = 0;
};

/// Two clients at a real server, and a game that has just begun.
struct Match : bridge::Meeting {
  explicit Match(const zevrin::local::NetworkConditions& network = {}) : Meeting(network) {
    for (const Side* side : {&here, &there}) {
      side->bridge->Disconnect();
      side->bridge->enableClientConnections = true;
      side->bridge->ClientConnectionEntry = Players::Template().quellinSyncConfig;
    }
    Pass(500);  // the server forgets them, also if their goodbye got lost
    for (const Side* side : {&here, &there}) side->bridge->Client()->Reconnect();
    // Each of the two has to see itself and the other, which makes 2 + 2.
    EXPECT_TRUE(Until([&] { return ann.AllClients().size() + ben.AllClients().size() == 4; }));
    // The start lies ahead of both, because OnBeforeSimulate compares for equality and would miss
    // a frame that has already passed.
    ann.firstFrame = ben.firstFrame = ann.CurrentSimulationFrame() + 50;
    ann.pauseAutomatically = ben.pauseAutomatically = true;
    EXPECT_TRUE(Until([&] { return !ann.history.empty() && !ben.history.empty(); }));
  }

  /// Answers how many frames both know to be final.
  std::int64_t ExpectSameGame() {
    // Acknowledged states are dropped, so a store's oldest frame tells how far its inputs are
    // settled. Only up to the smaller of the two can neither side still change its history.
    const auto last = std::min(ann.StateStore().OldestFrame(), ben.StateStore().OldestFrame());
    for (auto frame = ann.firstFrame; frame <= last; ++frame) {
      if (ann.history.at(frame) == ben.history.at(frame)) continue;
      ADD_FAILURE() << "They differ from frame " << frame - ann.firstFrame << " of the game on";
      break;
    }
    return last - ann.firstFrame;
  }

  // The base is built first, so schema, here and there are ready for these initialisers, and the
  // input fields are registered before the constructor body reconnects.
  Players players{schema};
  TugOfWar& ann = here.bridge->Owner().Add<TugOfWar>();
  TugOfWar& ben = there.bridge->Owner().Add<TugOfWar>();
};

struct BadNetwork : testing::TestWithParam<std::uint32_t> {};
INSTANTIATE_TEST_SUITE_P(Seeds, BadNetwork, testing::Values(1, 16, 23));

TEST_P(BadNetwork, TwoClientsPlayTheSameGame) {
  Match match({.lossRate = 0.1, .delay = 100ms, .jitter = 30ms, .seed = GetParam()});
  match.Pass(20 * 60);
  EXPECT_GT(match.ExpectSameGame(), 600);
  // Without a fair number of rollbacks on both sides, equal histories would say little about
  // prediction.
  EXPECT_GT(std::min(match.ann.rollbacks, match.ben.rollbacks), 20);
  EXPECT_LE(match.ann.StateStore().Count(), 64);
  EXPECT_THAT(match.lines.Texts(engine::LogLevel::Error), IsEmpty());
}

TEST(Game, WaitsForAPlayerWhoseInputsStayAwayAndGoesOnWithoutOneWhoLeaves) {
  Match match;
  match.there.bridge->Client()->DebugHoldAllPackets(true);
  match.Pass(60);
  EXPECT_THAT(match.ann.news, ElementsAre("pause"));
  // The frame is noted after the pause was told and must stay the same while time passes.
  const auto standing = match.ann.CurrentSimulationFrame();
  match.Pass(10);
  EXPECT_EQ(match.ann.CurrentSimulationFrame(), standing);

  match.there.bridge->Client()->DebugHoldAllPackets(false);
  match.there.bridge->Client()->DebugReleaseAllHeldPackets();
  match.Pass(240);
  EXPECT_GT(match.ExpectSameGame(), 150);

  match.there.bridge->Disconnect();
  match.Pass(120);
  EXPECT_EQ(match.ben.news.back(), "disconnected");
  EXPECT_EQ(match.ben.StateStore().Count(), 0);
  EXPECT_THAT(match.ben.AllClients(), IsEmpty());
  EXPECT_EQ(match.ann.news.back(), "left");
  // Alone, ann waits for nobody's inputs, so her states are dropped up to the frame before the
  // current one.
  EXPECT_EQ(match.ann.StateStore().OldestFrame(), match.ann.CurrentSimulationFrame() - 1);
  EXPECT_THAT(match.lines.Texts(engine::LogLevel::Error), IsEmpty());
}

TEST(Game, GoesOnAfterFramesThatItHasLeftOut) {
  Match match;
  match.there.bridge->Disconnect();
  match.Pass(30);
  for (const bool isEnabled : {false, true}) {
    // Ten passes without simulation leave a gap in the frames. The state store refuses a frame
    // that does not follow its newest, so reaching the current frame below shows that it got over
    // the gap.
    match.ann.SetSimulationEnabled(isEnabled);
    match.Pass(10);
  }
  EXPECT_EQ(match.ann.StateStore().NewestFrame(), match.ann.CurrentSimulationFrame());
  EXPECT_THAT(match.lines.Texts(engine::LogLevel::Warning), IsEmpty());
}

TEST(Game, EndsTheConnectionWhenItCannotGoBackFarEnoughAndLeavesARecord) {
  QuellinInputDebugger::isRecording = true;
  Match match({.delay = 100ms});
  std::string dump;
  match.ann.Debugger()->OnDump = [&](const std::string& text) { dump = text; };
  match.Pass(60);
  // Off and on again without a frame between. Inputs for earlier frames are still under way
  // because of the delay, and the rollback that they ask for then fails.
  for (const bool isEnabled : {false, true}) match.ann.SetSimulationEnabled(isEnabled);
  EXPECT_TRUE(match.Until([&] { return !match.here.bridge->IsConnected(); }));
  EXPECT_THAT(match.lines.Texts(), ElementsAre(HasSubstr("Failed to rollback state store")));
  for (const char* word : {"\"Rollback\"", "\"Error\"", "LastSentFrame"}) {
    EXPECT_THAT(dump, HasSubstr(word));
  }
}

TEST(ServerSimulated, AHostTakesTheObjectOverGetsItsInputsAndEndsItWithItsPlayer) {
  bridge::Meeting meeting;
  const Players players(meeting.schema);
  // The template has to be changed before AddPlayer copies it.
  Players::Template().simulationType = sync::SimulationType::ServerSideWithClientInput;
  Players::Template().authorityTransferConfig = sync::AuthorityTransferConfig::Stealing;
  Players::TemplateInput().useFixedSimulationFrames = false;
  meeting.there.bridge->Disconnect();
  const sync::ActiveSceneScope scope(meeting.here.scene);
  QuellinInput& player = Players::AddPlayer();
  meeting.Pass(20);
  EXPECT_FALSE(player.IsReadyToProcessInputs());

  meeting.there.bridge->Connect(meeting.room, ConnectionType::Simulator);
  ASSERT_TRUE(meeting.Until([&] { return player.IsReadyToProcessInputs(); }));
  const engine::Ref copy = meeting.there.scene.Roots().back()->Get<QuellinInput>();
  player.SetButton("Jump", true);
  player.SetAxis("Walk", 0.5f);
  player.SetAxis2D("Look", {1, 2});
  player.SetAxis3D("Hand", {1, 2, 3});
  player.SetRotation("Head", engine::Quaternion::Euler(0, 90, 0));
  // Every other field is reckoned at the size of a quaternion, and the text gets all octets that
  // remain.
  const std::string longest(
      QuellinInput::MaxOctets - (player.fields.size() - 1) * sizeof(engine::Quaternion), 'a');
  player.SetString("Say", longest);
  meeting.Pass(100);
  EXPECT_TRUE(copy->GetButton("Jump"));
  EXPECT_EQ(copy->GetAxis("Walk"), 0.5f);
  EXPECT_EQ(copy->GetAxis2D("Look"), engine::Vector2(1, 2));
  EXPECT_EQ(copy->GetAxis3D("Hand"), engine::Vector3(1, 2, 3));
  EXPECT_TRUE(Same(copy->GetRotation("Head"), engine::Quaternion::Euler(0, 90, 0)));
  EXPECT_EQ(copy->GetString("Say"), longest);
  EXPECT_FALSE(player.ShouldPause(0));

  meeting.here.bridge->Disconnect();
  EXPECT_TRUE(meeting.Until([&] { return !copy; }));
}

}  // namespace
}  // namespace quellin::input
