/*
 * Tests the scene menu, the fitting to the safe area and the floating platform in a world whose
 * frames are run by hand. Components that need their fields wired before their callbacks run are
 * made with Prepare(), filled in and then released with Start().
 */
#include "quellin/periphery/samples/Menu.h"

#include "engine/platform/SafeArea.h"
#include "engine/scene/FindInScenes.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "quellin/periphery/samples/Scenery.h"
#include "quellin/periphery/samples/tests/SampleTest.h"

namespace quellin::periphery::samples {
namespace {

using engine::Scenes, engine::Vector2;

struct MenuTest : SampleTest {
  /// Its callbacks wait until Start().
  template <class T>
  T& Prepare() {
    auto& object = engine::SceneObject::Make("Object");
    // The object is inactive before the component is added, so that its callbacks do not run with
    // empty references.
    object.SetActive(false);
    return object.Add<T>();
  }
  static void Start(engine::Component& component) { component.Owner().SetActive(true); }

  engine::TestWorld world;
};

TEST_F(MenuTest, ScenesTakeTurnsAndTheNameGoesAlong) {
  auto& names = Prepare<UserInterface>();
  names.playerNameField = &world.Add<engine::InputField>();
  Start(names);
  auto& menu = world.Add<SceneSwitcher>();
  menu.sceneNames = {"scenes/Garden", "scenes/Yard", "scenes/Missing"};
  for (int i = 0; i < 3; ++i) menu.buttons.push_back(&world.Add<engine::Button>());
  menu.raycaster = &world.Add<engine::CanvasGroup>();
  // The menu loads its first scene by itself; nothing has called LoadNewScene_UI yet.
  world.Frames(5);
  EXPECT_TRUE(Scenes::FindObject("Garden"));

  names.playerNameField->SetText("Ann");
  menu.LoadNewScene_UI(1);
  EXPECT_FALSE(menu.raycaster->blocksRaycasts);
  // This comes while the switch to the second scene is still going on, and must not replace it:
  // the Yard is expected below.
  menu.LoadNewScene_UI(0);
  world.Frames(5);
  EXPECT_FALSE(Scenes::FindObject("Garden"));
  EXPECT_EQ(Scenes::FindObject("Yard")->GetScene(), Scenes::Active());
  EXPECT_EQ(engine::FindInScenes<PlayerName>()->textField->text, "Ann");
  EXPECT_TRUE(menu.buttons[0]->interactable && !menu.buttons[1]->interactable);

  menu.LoadNewScene_UI(2);
  world.Frames(5);
  // Whatever becomes of the third switch, clicks have to get through again, or the menu would stay
  // locked.
  EXPECT_TRUE(menu.raycaster->blocksRaycasts);
}

TEST_F(MenuTest, TheAnchorsFollowTheSafeArea) {
  auto& canvas = Prepare<engine::Canvas>();
  auto& setter = canvas.Owner().Add<SafeAreaSetter>();
  setter.safeAreaTransform = &world.Add<engine::RectTransform>();
  Start(setter);
  EXPECT_EQ(setter.safeAreaTransform->AnchorMax(), Vector2(1, 1));
  // On a screen of 1280 by 720, 320 units at the left give 320 / 1280 = 0.25, and 180 at the top
  // leave 1 - 180 / 720 = 0.75.
  engine::SafeArea::SetInsets({320, 0}, {0, 180});
  world.Frames();
  EXPECT_EQ(setter.safeAreaTransform->AnchorMin(), Vector2(0.25f, 0));
  EXPECT_EQ(setter.safeAreaTransform->AnchorMax(), Vector2(1, 0.75f));
}

TEST_F(MenuTest, APlatformWaitsAtEachEndAndComesBackOrJumps) {
  auto &pingPong = world.Add<FloatingPlatform>(), &oneWay = world.Add<FloatingPlatform>();
  pingPong.moveOffset = oneWay.moveOffset = {10, 0, 0};
  oneWay.pingPong = false;
  // With the default two seconds of pause and two of travel, both rest until second 2, are halfway
  // at 3 and arrive at 4. The first then rests until 6 and is back at 8; the other starts again
  // from 0. The tolerance of 0.6 is 0.12 seconds of travel at 5 units a second.
  const std::pair<float, float> eachSecond[] = {{0, 0},  {0, 0},  {5, 5}, {10, -1},
                                                {10, 0}, {10, 0}, {5, 5}, {0, -1}};
  for (const auto& [first, second] : eachSecond) {
    world.Seconds(1);
    EXPECT_NEAR(pingPong.GetTransform().Position().x, first, 0.6);
    if (second < 0) continue;  // about to jump
    EXPECT_NEAR(oneWay.GetTransform().Position().x, second, 0.6);
  }
}

}  // namespace
}  // namespace quellin::periphery::samples
