/*
 * Checks the curtain that covers the screen during a load, and the slides shown meanwhile. The
 * fixture builds the curtain on an inactive object, hands it its parts and then wakes it, so that
 * it starts complete. The tests then set progress, finish loads and let seconds pass, reading the
 * bar, its text, the cover and the slide in view.
 */
#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/UiTypes.h"
#include "ui/LoadingCurtainUI.h"
#include "ui/UiTypes.h"

namespace zevrin::ui {
namespace {

using engine::SceneObject;
using testing::ElementsAre;

class LoadingCurtainTest : public testing::Test {
 protected:
  LoadingCurtainTest() {
    engine::RegisterUiTypes();
    RegisterUiTypes();
    auto& object = SceneObject::Make("Curtain");
    object.SetActive(false);
    curtain = &object.Add<LoadingCurtainUI>();
    curtain->uiCanvas = &cover;
    curtain->pcInputGroup = &SceneObject::Make("Keys").GetTransform();
    curtain->mobileInputGroup = &SceneObject::Make("Touch").GetTransform();
    curtain->progressFillImage = &world.Add<engine::Image>();
    curtain->progressText = &world.Add<engine::Label>();
    curtain->processText = &world.Add<engine::Label>();
    object.SetActive(true);
  }

  std::string Shown() const { return curtain->progressText->text; }

  // Has to stand before the cover, which is made in this world while the members are initialized
  // in the order of their declaration.
  engine::TestWorld world;
  engine::Transform& cover = SceneObject::Make("Cover").GetTransform();
  engine::Ref<LoadingCurtainUI> curtain;
};

TEST_F(LoadingCurtainTest, TheBarRunsToItsValueInATimeThatGrowsWithTheWay) {
  EXPECT_FALSE(cover.Owner().IsActive());
  EXPECT_TRUE(curtain->mobileInputGroup->Owner().IsActive());
  EXPECT_FALSE(curtain->pcInputGroup->Owner().IsActive());
  EXPECT_EQ(Shown(), "0%");
  curtain->SetProgress(0.5f);
  // The whole way takes ten seconds, so 0.5 takes five and half of that brings the bar to 0.25.
  world.Seconds(2.5);
  EXPECT_NEAR(curtain->progressFillImage->FillAmount(), 0.25f, 0.01f);
  world.Seconds(2.6);
  EXPECT_EQ(Shown(), "50%");
  // Going back needs no time: 0.256 reads 26% and -1, held at 0, reads 0% without a frame in
  // between.
  const std::pair<float, const char*> atOnce[] = {{0.505f, "50%"}, {0.256f, "26%"}, {-1, "0%"}};
  for (const auto& [value, text] : atOnce) {
    curtain->SetProgress(value);
    EXPECT_EQ(Shown(), text);
  }
  curtain->SetProgress(0.8f);
  world.Seconds(4);
  // 1.7 is held at 1. The bar has come to 0.4 in four seconds, and the remaining 0.6 takes six
  // more.
  curtain->SetProgress(1.7f);
  EXPECT_NEAR(curtain->progressFillImage->FillAmount(), 0.4f, 0.01f) << "from where it is";
  world.Seconds(6.1);
  EXPECT_EQ(Shown(), "100%");
}

TEST_F(LoadingCurtainTest, FinishingHidesItAfterAMomentUnlessTheNextLoadBegins) {
  curtain->SetActive(true);
  curtain->FinishLoading();
  EXPECT_EQ(Shown(), "100%");
  EXPECT_TRUE(cover.Owner().IsActive());
  world.Seconds(0.15);
  EXPECT_FALSE(cover.Owner().IsActive());
  curtain->SetActive(true);
  curtain->FinishLoading();
  // Showing the curtain again calls off the hiding that is still pending; otherwise the cover
  // would vanish during the next load.
  curtain->SetActive(true);
  world.Seconds(0.15);
  EXPECT_TRUE(cover.Owner().IsActive());
}

TEST_F(LoadingCurtainTest, SlidesFadeInTurnAndBeginAnewWhenShownAgain) {
  auto& object = SceneObject::Make("Slides");
  object.SetActive(false);
  auto& show = object.Add<LoadingSlidesAnimation>();
  auto& order = engine::Assets::Make<ScriptableSceneSlideIndexes>("Order");
  order.slideIndexes = {2, 0, 3};
  show.defaultObject = &order;
  for (int i = 0; i < 4; ++i) show.slides.push_back(&world.Add<engine::Image>());
  show.SetSlidesDefault();
  EXPECT_EQ(world.lines.Texts().size(), 1u) << "not created yet";
  // Gives the places of the slides that are active and fully white, so a slide that is still
  // fading does not count.
  const auto seen = [&] {
    std::vector<int> places;
    for (int i = 0; i < 4; ++i) {
      const auto& slide = *show.slides[i];
      if (slide.Owner().IsActive() && slide.color == engine::Color::white) places.push_back(i);
    }
    return places;
  };
  object.SetActive(true);
  // The order wraps round: after 2, 0 and 3 comes 2 again.
  for (const int expected : {2, 0, 3, 2}) {
    EXPECT_THAT(seen(), ElementsAre(expected));
    world.Seconds(7.1);
  }
  object.SetActive(false);
  // The show had moved on to slide 0, but waking begins the order anew at 2.
  object.SetActive(true);
  EXPECT_THAT(seen(), ElementsAre(2));

  world.Seconds(7.1);
  order.slideIndexes = {3, 1};
  // A new order takes effect at once from its first slide, not at the next change.
  show.SetSlides(&order);
  for (const int expected : {3, 1, 3}) {
    EXPECT_THAT(seen(), ElementsAre(expected));
    world.Seconds(7.1);
  }
}

}  // namespace
}  // namespace zevrin::ui
