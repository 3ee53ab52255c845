/*
 * Checks the typed wrapper around the input actions: who hears of an action, and whether the names
 * it looks up exist in the file. Listeners are counted by the phases that one tap of a key brings
 * them.
 */
#include "player/ZevrinInputAsset.h"

#include <filesystem>
#include <fstream>

#include "player/tests/PawnTest.h"

namespace zevrin::player {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

// Overrides the jump alone, so other actions leave no trace here.
struct Listener : Component, IPlayerActions {
  std::vector<ActionPhase> jumps;
  void OnJump(const ActionContext& context) override { jumps.push_back(context.phase); }
};

struct ZevrinInputAssetTest : PawnTest {
  // One tap needs two frames, as a press and a release in the same one could cancel out. The list
  // is emptied on the way out, so each tap is judged by itself.
  std::vector<ActionPhase> Tap(Listener& listener) {
    devices.keyboard.Press(Key::Space);
    world.Frames();
    devices.keyboard.Release(Key::Space);
    world.Frames();
    return std::exchange(listener.jumps, {});
  }
};

TEST_F(ZevrinInputAssetTest, TellsEachListenerOfAMapOnce) {
  ZevrinInputAsset input;
  auto& one = world.Add<Listener>();
  auto& other = world.Add<Listener>();
  input.Player().AddCallbacks(&one);
  // Adding the same listener twice has to count once, or each phase would come in pairs.
  input.Player().AddCallbacks(&one);
  EXPECT_THAT(Tap(one), IsEmpty()) << "nothing is enabled";
  input.Player().Enable();
  EXPECT_FALSE(input.UI().IsEnabled());
  const auto once =
      ElementsAre(ActionPhase::Started, ActionPhase::Performed, ActionPhase::Canceled);
  EXPECT_THAT(Tap(one), once);
  // Unlike AddCallbacks(), this puts out whoever listened before.
  input.Player().SetCallbacks(&other);
  EXPECT_THAT(Tap(other), once);
  EXPECT_THAT(one.jumps, IsEmpty());
  // The first listener is gone already, so removing it mustn't disturb the other.
  input.Player().RemoveCallbacks(&one);
  EXPECT_THAT(Tap(other), once);
  input.Player().SetCallbacks(nullptr);
  EXPECT_THAT(Tap(other), IsEmpty());
}

TEST_F(ZevrinInputAssetTest, KnowsTheNamesInTheFile) {
  ZevrinInputAsset input;
  EXPECT_EQ(input.XRILeftHandAnimations().IndexFinger().Describe(),
            "XRI LeftHand Animations/Index Finger ");
  EXPECT_EQ(&input.XRIHead().EyeGazeTrackingState().Owner(), &input.Asset());
  EXPECT_EQ(input.ALLScheme().devices.size(), 5u);

  const auto folder = std::filesystem::path(world.platform.folder) / "theirs";
  std::filesystem::create_directories(folder / "input");
  std::ofstream(folder / "input/ZevrinInputAsset.actions.json")
      << R"({"version": 1, "name": "Short", "maps": [{"name": "Player", "actions": []}]})";
  // The folder added last is searched first, so this short file hides the real one. Its Player map
  // has no actions, and the wrapper has to fail when it is made instead of at the first use.
  Assets::AddFolder(folder);
  EXPECT_THROW(ZevrinInputAsset(), std::invalid_argument);
  // Taken out again, or whatever loads the asset later would get the short one.
  Assets::RemoveFolder(folder);
}

}  // namespace
}  // namespace zevrin::player
