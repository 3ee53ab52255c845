/*
 * Tests QuellinInput, its manager and the debugger with one client, while the test itself acts as
 * server and clock. Remote inputs enter as messages raised on client.OnInput, after which
 * UpdateAfterReceive lets the manager weigh them; Steps moves the clock on by fixed frames,
 * starting from 100. The expected frame numbers follow from that start, the steps taken and the
 * input delay. The tests at the end fill the debugger by hand and read back the JSON that it
 * writes.
 */
#include "quellin/input/QuellinInput.h"

#include "engine/platform/Files.h"
#include "quellin/bindings/InputMessage.h"
#include "quellin/input/QuellinInputDebugger.h"
#include "quellin/input/tests/Players.h"

namespace quellin::input {
namespace {

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

/// One client, whose server and whose clock the test plays.
struct InputTest : testing::Test {
  InputTest() {
    world.client.Enter();
    clock.SetServerSimulationFrame(120, {});  // fixed frame 100
  }

  QuellinInput& AddRemote(Entity entity) {
    // The server names the template by its asset id, and the bridge makes the object from it.
    const int asset = Players::Template().quellinSyncConfig->GetNetworkAssetId();
    world.client.Create(
        entity, {world.schema.New(0, {engine::Vector3()}), world.schema.New(16, {asset, false})});
    return *engine::Ref(world.bridge.EntityIdToSceneObject(entity))->Get<QuellinInput>();
  }
  /// Somebody's button in some frames.
  void Receive(Entity entity, std::int64_t from, std::int64_t to, bool jumps) {
    for (auto frame = from; frame <= to; ++frame) {
      const auto message = std::make_shared<bindings::InputMessage>();
      message->type = Players::kInput;
      message->entity = entity;
      message->frame = frame;
      message->values = {jumps};
      world.client.OnInput.Raise(message);
    }
    // Called once after the whole batch, so the manager sees all frames together.
    manager.UpdateAfterReceive();
  }
  // Each round adds exactly one fixed time step, so count is also the number of fixed frames.
  void Steps(int count = 1) {
    while (count-- > 0) clock.Step(now += clock.fixedTimeStep, false);
  }

  // The order matters: players, clock and manager all refer to parts of world.
  bridge::NetworkedWorld world;
  Players players{world.schema};
  core::NetworkTime& clock = world.client.clock;
  bridge::QuellinInputManager& manager = *world.bridge.inputManager();
  double now = 0;
};

TEST_F(InputTest, ValuesOfOneFrameTakeEffectTogetherAfterTheDelayAndHold) {
  auto& input = Players::AddPlayer();
  Steps();
  input.SetButton("Jump", true);
  input.SetString("Say", "Hi");
  // A wrong type throws and leaves the button that was set before as it was.
  EXPECT_THROW(input.SetAxis("Jump", 1), std::invalid_argument);
  Steps(6);
  // Set at frame 101, the values are taken up by the step to 102 and take effect three frames
  // later, at 105.
  EXPECT_FALSE(input.GetButton("Jump", 104));
  EXPECT_TRUE(input.GetButton("Jump", 105));
  EXPECT_EQ(input.GetString("Say", 105), "Hi");
  EXPECT_EQ(input.GetString("Say"), "Hi");
  EXPECT_EQ(input.GetRotation("Head"), (engine::Quaternion{0, 0, 0, 1}));
  // One step and six more lead from 100 to 107, and the delay of 3 is sent ahead.
  EXPECT_EQ(input.Buffer()->LastSentFrame(), 110);
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(InputTest, ATextThatNoPacketHoldsLeavesTheOneBefore) {
  auto& input = Players::AddPlayer();
  Steps();
  input.SetString("Say", "Hi");
  // The long text is refused on its own: "Hi" and the button of the same frame still go through.
  input.SetString("Say", std::string(1400, 'a'));
  input.SetButton("Jump", true);
  Steps(6);
  EXPECT_EQ(input.GetString("Say", 105), "Hi");
  EXPECT_TRUE(input.GetButton("Jump", 105));
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("\"Say\" of Player is too long")));
}

TEST_F(InputTest, WithoutADelayAValueIsThereAtOnce) {
  // Set on the template, since the copy below starts with this delay.
  Players::TemplateInput().initialInputDelay = 0;
  auto& input = Players::AddPlayer();
  input.SetInteger("Pull", 4);
  EXPECT_EQ(input.GetInteger("Pull"), 4);
  input.SetInteger("Pull", 5);
  // The first read fixed the value of this frame, so the 5 waits for the next step.
  EXPECT_EQ(input.GetInteger("Pull"), 4) << "what has been read of a frame stays true";
  Steps();
  EXPECT_EQ(input.GetInteger("Pull"), 5);
}

TEST_F(InputTest, TellsWhatKeepsItFromWorking) {
  AddRemote({7}).SetButton("Jump", true);
  Players::TemplateInput().fields.resize(33);
  auto& own = Players::AddPlayer();
  world.client.Leave();
  // The first read without a connection is logged; the second adds no line of its own to the list
  // below.
  EXPECT_EQ(own.GetAxis("Walk"), 0);
  EXPECT_EQ(own.GetInteger("Pull"), 0);
  auto& alone = world.Add<QuellinInput>();
  EXPECT_FALSE(alone.IsEnabled());
  EXPECT_FALSE(alone.GetButton("Jump"));
  // The bridge must be gone before the input is enabled, as enabling makes it look for one.
  engine::DestroyNow(&world.bridge.Owner());
  alone.SetEnabled(true);
  // The lines must come in this order, and nothing else may be logged.
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(HasSubstr("call the SetButton function on a non-simulated object"),
                          HasSubstr("Too many inputs defined for Player"),
                          HasSubstr("connected before calling QuellinInput.GetAxis."),
                          HasSubstr("Input requires a QuellinSync"),
                          HasSubstr("No baked callback found for QuellinInput.GetButton."),
                          HasSubstr("Can't find a QuellinBridge instance for 'Object'")));
}

TEST_F(InputTest, BearsOneResetOfTheClockForEachConnection) {
  Players::TemplateInput().disconnectOnTimeReset = true;
  auto& input = Players::AddPlayer();
  // The input was added to a connection that already ran, and here the first reset ends it.
  clock.Reset();
  EXPECT_FALSE(world.client.IsConnected());
  world.client.Enter();
  // After a new Enter one reset is forgiven, though the input is not ready afterwards; the next
  // one disconnects.
  clock.Reset();
  EXPECT_TRUE(world.client.IsConnected());
  EXPECT_FALSE(input.IsReadyToProcessInputs());
  clock.Reset();
  EXPECT_FALSE(world.client.IsConnected());

  input.disconnectOnTimeReset = false;
  input.SetEnabled(false);
  world.client.Enter();
  for (int i = 0; i < 2; ++i) clock.Reset();
  EXPECT_TRUE(world.client.IsConnected()) << "one that is switched off does not listen";
}

TEST_F(InputTest, LookingAtTheCurrentValueHidesNoMisprediction) {
  auto& input = AddRemote({7});
  Receive({7}, 95, 95, false);
  // The value at frame 100 is guessed from 95. Asking without a frame number does not count as
  // simulating, so the wrong guess at 96 must survive the next look as well.
  EXPECT_FALSE(input.GetButton("Jump"));
  Receive({7}, 96, 96, true);
  EXPECT_TRUE(input.GetButton("Jump"));
  EXPECT_EQ(input.Buffer()->MispredictionFrame(), 96);
}

TEST_F(InputTest, InputsThatNobodyReadsDoNotPileUp) {
  auto& input = AddRemote({7});
  // Two hundred frames arrive without a single read, one with each step, and none may be left
  // waiting in the queue.
  for (int frame = 100; frame < 300; ++frame, Steps()) Receive({7}, frame, frame, frame % 2);
  EXPECT_EQ(input.Buffer()->QueueCount(), 0);
}

TEST_F(InputTest, AMispredictionIsToldOnceWhenAllInputsUpToItAreThere) {
  auto &ann = AddRemote({7}), &ben = AddRemote({8});
  manager.SetProcessingEnabled(true);
  Receive({8}, 100, 101, false);
  Receive({7}, 100, 104, false);
  Steps(10);
  const auto simulate = [&](std::int64_t frame) {
    for (auto* input : {&ann, &ben}) input->GetButton("Jump", frame);
  };
  // Both are read ahead at 110, so whatever arrives later for earlier frames is checked against
  // these guesses.
  simulate(110);
  Receive({7}, 105, 108, true);
  Steps();
  simulate(111);
  // Ann's guess was wrong from 105 on, but Ben's inputs end at 101, so nothing is told yet.
  EXPECT_FALSE(manager.MispredictionFrame());

  Receive({8}, 102, 102, false);
  Receive({8}, 103, 106, true);
  EXPECT_EQ(manager.CommonReceivedFrame(), 106);
  // Both have sent up to 106. Ann's guesses hold up to 104 and Ben's up to 102, and the smaller
  // one counts.
  EXPECT_EQ(manager.AcknowledgedFrame(), 102);
  Steps();
  EXPECT_EQ(manager.MispredictionFrame(), 103);
  simulate(103);
  Steps();
  // The manager names no frame any more, although Ann's own first wrong frame was 105: the game
  // went back to 103 and passes that one again.
  EXPECT_FALSE(manager.MispredictionFrame());
}

TEST_F(InputTest, TheGameWaitsForWhoLagsUntilHeCatchesUpOrLeaves) {
  std::vector<bool> pauses;
  manager.OnPauseChange.Add([&](bool pause) { pauses.push_back(pause); });
  Players::AddPlayer();
  auto& other = AddRemote({7});
  Steps(50);
  EXPECT_THAT(pauses, IsEmpty()) << "there is no game yet";
  manager.SetProcessingEnabled(true);
  Steps(40);
  EXPECT_THAT(pauses, ElementsAre(true));
  Receive({7}, 180, 190, false);
  // Nobody stops the clock here, so it runs on through the pauses and reaches 100 + 50 + 40 + 40 =
  // 230.
  Steps(40);
  EXPECT_THAT(pauses, ElementsAre(true, false, true));
  engine::DestroyNow(&other);
  // The manager notices here that the lagging player is gone and lets the game go on.
  manager.UpdateAfterReceive();
  EXPECT_THAT(pauses, ElementsAre(true, false, true, false));
  EXPECT_EQ(manager.AcknowledgedFrame(), 230) << "who is alone owes nothing";
}

TEST_F(InputTest, AClockThatIsPausedInALongFrameTakesNoFurtherStep) {
  manager.OnPauseChange.Add([&](bool pause) { clock.pause = pause; });
  auto& own = Players::AddPlayer();
  AddRemote({7});
  manager.SetProcessingEnabled(true);
  // One long step can hold several fixed frames. The pause set in the middle of it has to stop the
  // rest at once.
  for (int i = 0; i < 10; ++i) clock.Step(now += 0.2, false);
  EXPECT_EQ(manager.CurrentFixedSimulationFrame(), 128);
  // The first frame that the other still owes must not have left the own buffer, since a rollback
  // to it would read it again.
  EXPECT_TRUE(own.Buffer()->TryPeekInput(manager.CommonReceivedFrame() + 1));
}

// The debugger.

struct Score : IHashable {
  Score(int points = 0) : points(points) {}
  // The points appear unchanged in the low half, so 255 can be recognised as ff at the end of the
  // dumped hash.
  Hash128 ComputeHash() const override { return {1, static_cast<std::uint64_t>(points)}; }
  int points;
};
BOOST_DESCRIBE_STRUCT(Score, (), (points))

TEST_F(InputTest, TheDebuggerKeepsTheFirstAndTheLastOfEachFrame) {
  QuellinInputDebugger::isRecording = true;
  engine::Json dump;
  QuellinInputDebugger debugger(manager, [&](auto& text) { dump = engine::ParseJson(text); });
  // Four frames are sampled below, so 100 drops out and 101 to 103 remain.
  debugger.FramesToKeep = 3;
  auto& input = AddRemote({7});
  debugger.AddInput(input, "Ann");
  Receive({7}, 100, 101, true);
  for (int frame = 100; frame <= 103; ++frame, Steps()) {
    debugger.PushSample();
    debugger.AddEvent(QuellinInputDebugger::Event::Pause, frame);
    // A second sample in the same frame must not discard the event added before it.
    debugger.PushSample();
    debugger.SetInputBufferStates();
    debugger.AddState(frame, Score(1));
    debugger.AddInputs(frame, {{input, "Ann"}}, true);
    debugger.AcknowledgeFrame(frame - 2);
  }
  // The loop has left the clock at 104. A second state for 101 goes beside the first as the
  // updated one.
  debugger.AddState(101, Score(255));
  debugger.AddInputs(101, {{input, "Ann"}}, true);
  debugger.Dump();

  const auto text = [&](const char* frame, const char* member) {
    return engine::WriteJson(dump[frame][member]);
  };
  ASSERT_EQ(dump.Members().size(), 3u);
  EXPECT_EQ(text("101", "InitialState"), R"({"points":1})");
  EXPECT_EQ(text("101", "UpdatedState"), R"({"points":255})");
  EXPECT_EQ(text("101", "Hash"), R"("000000000000000100000000000000ff")");
  // Frame 101 was updated at 104 and acknowledged at 103, when frame - 2 was 101. Frame 102 was
  // never acknowledged and shows 0.
  EXPECT_EQ(text("101", "UpdatedAt") + text("101", "AckedAt") + text("102", "AckedAt"), "1041030");
  EXPECT_EQ(text("101", "UpdatedInputs"), R"({"Ann":"True"})");
  EXPECT_EQ(text("102", "InitialInputs") + text("102", "UpdatedState"), R"({"Ann":""}null)");
  EXPECT_THAT(text("103", "InputBufferStates"), HasSubstr(R"("LastReceivedFrame":101)"));
  EXPECT_THAT(text("103", "Events"),
              testing::MatchesRegex(R"(..."?Event":"Pause","Time":"[0-9:.]{12}","Data":103..)"));

  // An error thrown by the receiver of a dump is logged and does not reach the caller.
  debugger.OnDump = [](auto&) { throw std::runtime_error("full"); };
  debugger.Dump();
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("Failed to dump the debug data")));
}

TEST_F(InputTest, TheDebuggerWritesAFileOnlyWhereItRecords) {
  const auto folder = std::filesystem::path(world.platform.folder) / "work";
  std::filesystem::create_directories(folder);
  // Without a receiver the dump goes into the current folder, so an empty one is made current
  // first.
  std::filesystem::current_path(folder);
  QuellinInputDebugger debugger(manager);
  for (const bool isRecording : {false, true}) {
    QuellinInputDebugger::isRecording = isRecording;
    debugger.PushSample();
    debugger.Dump();
    Steps();
  }
  const std::vector<std::filesystem::path> files(std::filesystem::directory_iterator(folder), {});
  ASSERT_EQ(files.size(), 1u);
  EXPECT_THAT(files[0].filename().string(), testing::MatchesRegex("inputDbg_[0-9a-f]{10}.json"));
  // The sample pushed while recording was off is not in the file either, which leaves one frame.
  EXPECT_EQ(engine::ParseJson(engine::ReadFile(files[0])).Members().size(), 1u);
}

}  // namespace
}  // namespace quellin::input
