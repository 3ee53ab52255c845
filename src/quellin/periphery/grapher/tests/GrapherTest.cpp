/*
 * Tests the graphs' ring and painting, the debug GUI's text and pointer handling, the
 * interpolation grapher and the call counter. The GraphContainer tests work on a bare container,
 * the GUI tests read back the label texts through Seen(), and GrapherTest uses a networked world
 * with an entered client. Most steps run the world for a frame before checking, since drawing and
 * plotting happen there.
 */
#include <gmock/gmock.h>

#include "engine/input/InputTypes.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/Screen.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTypes.h"
#include "quellin/bridge/tests/NetworkedWorld.h"
#include "quellin/periphery/grapher/GrapherTypes.h"
#include "quellin/periphery/grapher/InterpolationDebugGrapher.h"
#include "quellin/periphery/grapher/QuellinSyncBakedCallCounter.h"

namespace quellin::periphery::grapher {
namespace {

using engine::Color;
using ::testing::Contains, ::testing::ElementsAre, ::testing::EndsWith, ::testing::IsEmpty;

// The spike and the two non-finite values are followed by 597 pushes, which fill the ring to
// exactly 600. One more push overwrites the 50, and the maximum falls to 2, while the minimum
// stays at the configured -1.
TEST(GraphContainer, WidensForASpikeAsLongAsItIsSeenButNotForInfinity) {
  GraphContainer graph;
  graph.SetProperties({.min = -1, .max = 1, .group = -3, .autoScale = true});
  EXPECT_EQ(graph.Properties().group, 0);
  graph.Push(50);
  graph.Push(INFINITY);
  graph.Push(NAN);
  for (int i = 3; i < GraphContainer::graphWidth; ++i) graph.Push(2);
  EXPECT_EQ(graph.Max(), 50);
  graph.Push(2);
  EXPECT_EQ(graph.Max(), 2);
  EXPECT_EQ(graph.Min(), -1);
  graph.Clear();
  EXPECT_EQ(graph.Max(), 1);
}

TEST(GraphContainer, PlotsAPointForEachValueAndMovesThemOn) {
  engine::TestWorld world;
  GraphContainer graph;
  graph.SetProperties({.color = Color::green});
  // The newest value, 0.25, has no column yet. Column 0 shows 0.5 at row 50, column 1 shows 7
  // clamped to row 99, and columns 2 and 3 show -1 and NaN at row 0.
  for (const float value : {NAN, -1.f, 7.f, 0.5f, 0.25f}) graph.Push(value);
  EXPECT_EQ(graph.Strip().GetPixel(0, 50), Color::green);
  EXPECT_EQ(graph.Strip().GetPixel(1, 99), Color::red);
  EXPECT_EQ(graph.Strip().GetPixel(2, 0), Color::red);
  EXPECT_EQ(graph.Strip().GetPixel(3, 0), Color::red);
  // Each point moves on by one column: 0.25 appears in column 0 at row 25 and 0.5 goes to column
  // 1, so the old pixel at row 50 of column 0 has to be erased.
  graph.Push(0);
  EXPECT_EQ(graph.Strip().GetPixel(0, 50), Color::clear);
  EXPECT_EQ(graph.Strip().GetPixel(0, 25), Color::green);
  EXPECT_EQ(graph.Strip().GetPixel(1, 50), Color::green);
}

struct DebugGUITest : ::testing::Test {
  DebugGUITest() {
    engine::Assets::AddFolder(ASSETS);
    engine::RegisterInputTypes();
    engine::RegisterUiTypes();
    gui.drawInBuild = true;
  }
  // Runs the world first, so that the labels reflect what the test has just changed.
  std::vector<std::string> Seen() {
    world.Frames();
    std::vector<std::string> texts;
    for (const auto* root : engine::Scenes::Kept().Roots()) {
      for (const auto* label : root->GetAllDownwards<engine::Label>()) {
        if (!label->text.empty()) texts.push_back(label->text);
      }
    }
    return texts;
  }

  // Members are initialized in the order of declaration, and gui is made by world, so world has to
  // stay ahead of it.
  engine::TestWorld world;
  engine::TestDevices devices;
  DebugGUI& gui = world.Add<DebugGUI>();
};

TEST_F(DebugGUITest, PassingLinesGoWithTimeOrForLackOfRoom) {
  gui.InstanceLogPersistent("key", "stays");
  for (const char* line : {"a", "b", "c"}) gui.InstanceLog(line);
  // A height of 60 leaves room for four lines. The persistent line and the separator stay, and the
  // oldest passing line, "a", gives way.
  engine::Screen::Set(800, 60);
  EXPECT_THAT(Seen(), ElementsAre("stays", "-------------------", "b", "c"));
  // Just over the temporaryLogLifetime of 5 seconds; the separator goes along with the passing
  // lines.
  world.Seconds(5.1);
  EXPECT_THAT(Seen(), ElementsAre("stays"));
  gui.drawInBuild = false;
  EXPECT_THAT(Seen(), IsEmpty());
}

TEST_F(DebugGUITest, ThePointerReadsAGraphAndHoldsIt) {
  gui.InstanceSetGraphProperties("key", {.label = "speed"});
  for (const float value : {0.25f, 0.5f, 1.f}) gui.InstanceGraph("key", value);
  // The number beside the label is the value before the newest, the same one that column 0 shows.
  EXPECT_THAT(Seen(), ElementsAre("1.00", "0.00", "speed: 0.50000"));
  devices.mouse.MoveTo({1278.5f, 700});
  devices.mouse.Press(engine::MouseButton::Left);
  EXPECT_THAT(Seen(), Contains("0.25000"));
  // Pushed while the button is down, so the 9 is lost and the newest value is still 1.
  gui.InstanceGraph("key", 9);
  EXPECT_EQ(gui.GetGraph("key").ValueAt(0), 1);
  devices.mouse.Release(engine::MouseButton::Left);
  // Gives the GUI a frame to notice the release before the next push.
  world.Frames();
  gui.InstanceGraph("key", 9);
  EXPECT_EQ(gui.GetGraph("key").ValueAt(0), 9);
}

struct GrapherTest : ::testing::Test {
  GrapherTest() {
    RegisterGrapherTypes();
    world.client.Enter();
  }

  bridge::NetworkedWorld world;
};

TEST_F(GrapherTest, FollowsOneNumberWhileItsObjectIsConnected) {
  auto& sync = world.AddGuest().Sync();
  sync.Owner().name = "Ann";
  const auto& place = *sync.FindBinding<bindings::PositionBinding>();
  auto& grapher = InterpolationDebugGrapher::Instance();
  auto& gui = *grapher.Owner().Get<DebugGUI>();
  EXPECT_THROW(grapher.Toggle(place, "R"), std::invalid_argument);
  grapher.InitialGraphGroup = 2;
  grapher.Toggle(place, "X");
  world.Frames();
  sync.GetTransform().SetPosition({1, 5, 0});
  // X goes from 0 to 1 in a step of 0.1 seconds, hence the measured velocity of 10. The graph "vo"
  // belongs to group 3, which InitialGraphGroup moves to 5.
  world.Frames(1, 0.1);
  EXPECT_EQ(gui.GetGraph("v").ValueAt(0), 1);
  EXPECT_NEAR(gui.GetGraph("mV").ValueAt(0), 10, 1e-3);
  EXPECT_EQ(gui.GetGraph("vo").Properties().group, 5);
  EXPECT_THAT(gui.Lines(), ElementsAre("Object: Ann (local), Binding: position (X)"));

  // Switching to Y clears the values, so the one before the 5 reads 0 and not the former X.
  grapher.Toggle(place, "Y");
  world.Frames();
  EXPECT_EQ(gui.GetGraph("v").ValueAt(0), 5);
  EXPECT_EQ(gui.GetGraph("v").ValueAt(1), 0);
  EXPECT_THAT(gui.Lines(), ElementsAre(EndsWith(" (Y)")));
  world.client.Leave();
  world.Frames();
  // Had a step been plotted after leaving, the 5 would have moved to age 1.
  EXPECT_EQ(gui.GetGraph("v").ValueAt(1), 0);

  grapher.Toggle(place, "Y");
  EXPECT_FALSE(gui.InstanceGetGraphExists("v"));
  grapher.Toggle(place, "Y");
  // A direct call plots even though the client has left, so there are graphs again for the
  // destruction of the object to remove.
  grapher.Graph();
  engine::DestroyNow(&sync.Owner());
  world.Frames();
  EXPECT_FALSE(gui.InstanceGetGraphExists("v"));
}

TEST_F(GrapherTest, EndsWithItsBinding) {
  auto& sync = world.AddGuest().Sync();
  const auto& place = *sync.FindBinding<bindings::PositionBinding>();
  auto& grapher = InterpolationDebugGrapher::Instance();
  grapher.Toggle(place, "X");
  world.Frames();
  EXPECT_EQ(grapher.Binding(), &place);
  sync.Owner().SetActive(false);
  // The object itself remains, so Binding() has to notice that the pointer is no longer among its
  // bindings.
  EXPECT_TRUE(sync.RemoveBinding(*place.settings.engineComponent, bindings::Position()));
  world.Frames();
  EXPECT_FALSE(grapher.Binding());
}

TEST_F(GrapherTest, TheCallCounterCountsForItsOwnObjectOnly) {
  auto& sync = world
                   .AddGuest("Ann",
                             [](auto& made) {
                               made.bakedScriptType = QuellinSyncBakedCallCounter::kTable;
                               made.bindings.clear();
                               made.Owner().template Add<QuellinSyncBakedCallCounter>();
                             })
                   .Sync();
  auto& other = world.AddGuest("Ben").Sync();
  world.Frames();
  const auto& counter = *sync.Owner().Get<QuellinSyncBakedCallCounter>();
  EXPECT_EQ(counter.TimesCalled("ReceiveCommand"), 0);
  // Three commands pass through the same client, two of them for the counted object; the one for
  // Ben must not count.
  for (const auto* to : {&sync, &other, &sync}) {
    const auto command = world.schema.NewCommand(world.kGreet);
    command->entity = to->EntityState()->entityID;
    world.client.OnCommand.Raise(command);
  }
  EXPECT_EQ(counter.TimesCalled("ReceiveCommand"), 2);
  EXPECT_EQ(counter.TimesCalled("Initialize"), 1);
}

}  // namespace
}  // namespace quellin::periphery::grapher
