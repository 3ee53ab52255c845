/*
 * Checks the tabs, the clothes of each body, random dressing, icons, the launch flag and the
 * avatar factory. The fixture shares one body variable between the API and the tabs, and the tests
 * drive them by loading preferences or calling the listeners directly. Events are watched through
 * counters whose count is returned by reference, so a test takes it once and reads it again after
 * later steps.
 */
#include <gmock/gmock.h>

#include "avatar/wardrobe/AvatarFactories.h"
#include "avatar/wardrobe/WardrobeLaunch.h"
#include "avatar/wardrobe/WardrobeTabs.h"
#include "engine/animation/Animator.h"
#include "engine/platform/Preferences.h"
#include "engine/testing/TestWorld.h"

namespace zevrin::avatar::wardrobe {
namespace {

using namespace engine;
using ui::widgets::TabGroup, ui::widgets::TabGroupWithButton;

struct Counter : Component {
  void Count() { ++count; }
  int count = 0;
};

struct WardrobeTest : testing::Test {
  WardrobeTest() {
    // Nothing loads by itself, so a test can set up tabs and preferences before it calls
    // LoadPlayerPrefs.
    api.loadOnStart = false;
    api.BodyVariant = &body;
    tabs.bodyTypeVariable = &body;
  }

  const int& CountOf(Event<>& event) {
    auto& counter = world.Add<Counter>();
    event.Add(&counter, &Counter::Count);
    return counter.count;
  }

  TabGroupWithButton Tab(int things) {
    const TabGroupWithButton tab{&world.Add<TabGroup>(), &world.Add<Button>()};
    // Without a running animator the tab would be skipped.
    tab.Button->Owner().Add<Animator>();
    for (int i = 0; i < things; ++i) tab.Group->buttons.push_back(&world.Add<Button>());
    return tab;
  }

  TestWorld world;
  SharedInt& body = Assets::Make<SharedInt>("Body");
  // The API is made before the tabs, which look for one in the scenes when they are enabled.
  AvatarCustomizationAPI& api = world.Add<AvatarCustomizationAPI>();
  WardrobeButtonsCollectionSetup& tabs = world.Add<WardrobeButtonsCollectionSetup>();
};

TEST_F(WardrobeTest, ATabCanBeUsedWhileItHasAChoiceAndTheBodyIsStandard) {
  const auto hair = Tab(1), hats = Tab(1), beards = Tab(0);
  tabs.femaleElements = {hair, {}, hats};
  tabs.maleElements = {beards};
  auto& controller = Assets::Make<AnimatorController>("Tab");
  controller.bools = {{"IsSelected", true}};
  controller.layers = {
      {.states = {{.name = "On", .clip = &Assets::Make<AnimationClip>("Selected")}}}};
  Animator& mark = *hats.Button->Owner().Get<Animator>();
  mark.SetController(&controller);
  // The only button in hats is off, so that tab has no choice left and must drop its mark.
  hats.Group->buttons[0]->Owner().SetActive(false);

  api.LoadPlayerPrefs();
  EXPECT_TRUE(hair.Button->interactable);
  EXPECT_FALSE(hats.Button->interactable);
  EXPECT_FALSE(mark.GetBool("IsSelected"));
  // The male row hasn't been the current one yet, so its empty tab is still open, and the service
  // body doesn't turn to it.
  tabs.GenderChangedListener(AvatarCustomizationAPI::kServiceBody);
  EXPECT_TRUE(beards.Button->interactable);

  const int& special = CountOf(tabs.OnBodySubtypeSpecial);
  const int& standard = CountOf(tabs.OnBodySubtypeStandard);
  // The subtype variable is still 0: the argument alone closes both rows and raises the first
  // special event.
  tabs.AllButtonsEnableByInt(3);
  EXPECT_FALSE(hair.Button->interactable || beards.Button->interactable);
  tabs.BodySubtypeVariant.Set(3);
  tabs.SetButtonsInteractivity();
  EXPECT_FALSE(hair.Button->interactable);
  // The variable goes back first, as opening the tabs looks at it and would close them again.
  tabs.BodySubtypeVariant.Set(0);
  tabs.AllButtonsEnableByInt(0);
  EXPECT_TRUE(hair.Button->interactable);
  EXPECT_EQ(special, 2);
  EXPECT_EQ(standard, 1);
}

TEST_F(WardrobeTest, WhoeverComesKeepsOnWhatHeWears) {
  tabs.HatsVariant.Set(2);
  tabs.ResetCharacterSetAtomValues(1);
  EXPECT_EQ(tabs.HatsVariant.Get(), 2);
  // Body 0 isn't known yet, so it gets zeros, while the 2 is noted for body 1.
  tabs.ResetCharacterSetAtomValues(0);
  EXPECT_EQ(tabs.HatsVariant.Get(), 0);
  tabs.ResetCharacterSetAtomValues(1);
  EXPECT_EQ(tabs.HatsVariant.Get(), 2);
}

TEST_F(WardrobeTest, EachBodyGetsItsClothesBack) {
  Preferences::Set("HairVariant", 4);
  api.LoadPlayerPrefs();
  tabs.ResetCharacterSetAtomValues(0);
  EXPECT_EQ(tabs.HairVariant.Get(), 4);
  tabs.HatsVariant.Set(2);
  // The service body is passed over, so body 0 is still the one that is left by the next call.
  tabs.ResetCharacterSetAtomValues(AvatarCustomizationAPI::kServiceBody);
  tabs.ResetCharacterSetAtomValues(1);
  EXPECT_EQ(tabs.HairVariant.Get() + tabs.HatsVariant.Get(), 0);
  tabs.ResetCharacterSetAtomValues(0);
  EXPECT_EQ(tabs.HairVariant.Get(), 4);
  EXPECT_EQ(tabs.HatsVariant.Get(), 2);

  tabs.isLoadValues = false;
  // The 9 isn't noted now, but what was noted before is still put on, so hats go back to 2.
  tabs.HatsVariant.Set(9);
  tabs.ResetCharacterSetAtomValues(1);
  tabs.ResetCharacterSetAtomValues(0);
  EXPECT_EQ(tabs.HatsVariant.Get(), 2);
}

TEST_F(WardrobeTest, ChanceClicksOnlyWhatThisBodyCanUse) {
  const auto tops = Tab(2).Group, hats = Tab(1).Group, dresses = Tab(1).Group;
  // With the first button closed, each draw has to hit the second.
  tops->buttons[0]->interactable = false;
  auto& dice = world.Add<WardrobeRandomize>();
  dice.maleTabs = {Tab(0).Group, tops};
  dice.maleWithChanceTabs = {hats};
  dice.maleGroupChance = 0.9f;
  dice.femaleTabs = {dresses};
  const int& top = CountOf(tops->buttons[1]->OnClick);
  const int& hat = CountOf(hats->buttons[0]->OnClick);
  const int& dress = CountOf(dresses->buttons[0]->OnClick);
  dice.GenderChangedListener(1);
  for (int i = 0; i < 300; ++i) dice.Randomize();
  EXPECT_EQ(top, 300);
  // At a chance of 0.9 about 30 clicks are expected in 300 rounds; 1 to 79 pass.
  EXPECT_NEAR(hat, 40, 39);
  EXPECT_EQ(dress, 0);
}

TEST_F(WardrobeTest, IconsStayForABodyThatHasNone) {
  auto& icon = world.Add<Image>();
  auto& replacer = world.Add<WardrobeIconsReplacer>();
  replacer.iconReplacers = {{&icon, {&Texture::Make("Her", 1, 1), &Texture::Make("His", 1, 1)}}};
  for (const int gender : {1, 2, -1}) {
    replacer.ReplaceIconsByGender(gender);
    EXPECT_EQ(icon.sprite->name, "His");
  }
}

TEST_F(WardrobeTest, ComingFromTheMapCountsForOneVisit) {
  const auto visit = [&] {
    auto& launcher = world.Add<WardrobeCheckLauncher>();
    const int& fromMap = CountOf(launcher.OnLaunchedFromMap);
    launcher.CheckIfIsLaunchedFromMap();
    // Destroying the launcher ends the visit and clears the saver's flag, though the saver itself
    // stays.
    DestroyNow(&launcher.Owner());
    return fromMap > 0;
  };
  EXPECT_FALSE(visit());
  world.Add<WardrobeStateSaver>().IsLaunchedFromMapSetTrue();
  EXPECT_TRUE(visit());
  EXPECT_FALSE(visit());
}

struct OnlyMen : content::services::ResourcesAssetProvider {
  Task<Ref<Object>> LoadObject(const std::string& address) override {
    co_return address == "VirevaraZevPawnMan" ? &SceneObject::Make("Man") : nullptr;
  }
};

TEST_F(WardrobeTest, TheFactoryPlacesTheAvatarOfABodyOrFails) {
  VirevaraAvatarFactory factory(std::make_shared<OnlyMen>());
  const Ref<SceneObject> man =
      factory.CreateAvatar({}, 2, {.Position = {1, 2, 3}, .Parent = &api.GetTransform()}).Result();
  EXPECT_EQ(man->GetTransform().Position(), (Vector3{1, 2, 3}));
  EXPECT_EQ(man->GetTransform().Parent(), &api.GetTransform());
  // The provider has nothing for body 0, and the null it returns must come out of Result as an
  // exception.
  EXPECT_THROW(factory.CreateAvatar({}, 0, {}).Result(), std::runtime_error);
}

}  // namespace
}  // namespace zevrin::avatar::wardrobe
