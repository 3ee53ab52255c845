/*
 * Moves a trigger from a playable entry to one that is still to come, and checks size, colour and
 * play button of both after each step. The callbacks come from simulated frames, so each change is
 * followed by world.Frames().
 */
#include "games/race/MainMenuPoint.h"

#include "engine/ui/tests/UiTest.h"

namespace zevrin::games::race {
namespace {

using namespace engine;

struct RaceMenu : UiTest {
  SkrUIElementsHolder& Entry(float x, bool comingSoon) {
    auto& entry = Put<Collider2D>({x, 0}).Owner().Add<SkrUIElementsHolder>();
    entry._playButton = &SceneObject::Make("Play");
    // Starts switched off, so that only the trigger can have switched it on.
    entry._playButton->SetActive(false);
    entry._comingSoonImage = &SceneObject::Make("Soon");
    entry._comingSoonImage->SetActive(comingSoon);
    return entry;
  }
};

TEST_F(RaceMenu, TheEntryAtThePointGrowsAndOffersToPlayUnlessItIsStillToCome) {
  auto& trigger = Put<Collider2D>({}, {10, 10});
  trigger.isTrigger = true;
  trigger.Owner().Add<DetectMainMenuPoint>().greenColor = Color::green;
  // The entries lie 200 apart and the trigger is 10 wide, so it touches one at a time.
  auto &ready = Entry(0, false), &soon = Entry(200, true);
  world.Frames();
  EXPECT_EQ(ready.GetTransform().LocalScale().x, 1.27f);
  EXPECT_EQ(ready.Owner().Get<Image>()->color, Color::green);
  EXPECT_TRUE(ready._playButton->IsActive());
  EXPECT_EQ(soon.GetTransform().LocalScale().x, 1);

  trigger.GetTransform().Move({200, 0, 0});
  world.Frames();
  EXPECT_EQ(ready.GetTransform().LocalScale().x, 1);
  EXPECT_FALSE(ready._playButton->IsActive());
  EXPECT_EQ(soon.GetTransform().LocalScale().x, 1.27f);
  // It has grown but is still white, because Show stops before the colour for such an entry.
  EXPECT_EQ(soon.Owner().Get<Image>()->color, Color::white);
  EXPECT_FALSE(soon._playButton->IsActive());

  soon.Owner().SetActive(false);
  world.Frames();
  EXPECT_EQ(soon.GetTransform().LocalScale().x, 1) << "what is switched off has left";
}

}  // namespace
}  // namespace zevrin::games::race
