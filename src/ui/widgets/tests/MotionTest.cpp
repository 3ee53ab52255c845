#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "ui/widgets/CanvasScreenSnap.h"
#include "ui/widgets/Fades.h"
#include "ui/widgets/Fills.h"
#include "ui/widgets/RectSetters.h"
#include "ui/widgets/ScaleEffects.h"
#include "ui/widgets/Sliding.h"
#include "ui/widgets/Tints.h"
#include "ui/widgets/tests/WidgetTest.h"

namespace zevrin::ui::widgets {
namespace {

using namespace engine;

constexpr Vector2 kCentre{500, 250};

struct Motion : WidgetTest {
  template <class T>
  T& EmptyFill() {
    auto& fill = Put<T>();
    Beside<Image>(fill).SetFillAmount(0);
    diary->Follow(fill.onStart, "start");
    diary->Follow(fill.onBreak, "break");
    diary->Follow(fill.onComplete, "complete");
    return fill;
  }
  static ScaleAnimationSettings* Scaling(float from, float to) {
    auto& settings = Assets::Make<ScaleAnimationSettings>("Scaling");
    settings.ScaleFrom = Vector3::one * from;
    settings.ScaleTo = Vector3::one * to;
    settings.Time = 1;
    return &settings;
  }
};

TEST_F(Motion, AHoldDrainsWhenLetGoAndResumesFromThere) {
  const auto& image = Beside<Image>(EmptyFill<HoldToFill>());
  Press(kCentre);
  world.Seconds(1);
  EXPECT_NEAR(image.FillAmount(), 0.5, 0.02);
  Release();
  world.Seconds(0.7);
  EXPECT_NEAR(image.FillAmount(), 0.25, 0.02);
  Press(kCentre);
  world.Seconds(1.4);
  EXPECT_EQ(diary->Take(), "start break start");
  world.Seconds(1);
  Release();
  EXPECT_EQ(diary->Take(), "complete break");
}

TEST_F(Motion, AFillCompletesOnceAndWorksAgainAfterItWasHidden) {
  auto& fill = EmptyFill<ImageFillController>();
  fill.resetOnDisable = true;
  for (int round = 0; round < 2; ++round) {
    fill.StartFillRoutine();
    world.Frames(12, 0.25);  // meets the end exactly
    fill.StartFillRoutine();
    EXPECT_EQ(diary->Take(), "start complete");
    fill.Owner().SetActive(false);
    fill.Owner().SetActive(true);
    EXPECT_EQ(Beside<Image>(fill).FillAmount(), 0);
  }
}

TEST_F(Motion, AGaugeTellsEachEndOnce) {
  auto& gauge = Put<ImageFillUpdate>();
  auto& ends = gauge.Owner().Add<FillProgressEvents>();
  diary->Follow(ends.onEmpty, "empty");
  diary->Follow(ends.onFull, "full");
  world.Frames(3);
  gauge.speed = -0.5f;
  world.Seconds(1.9);
  EXPECT_EQ(diary->Take(), "full");
  world.Seconds(1);
  EXPECT_EQ(diary->Take(), "empty");
}

TEST_F(Motion, AHintFadesInStaysFadesOutAndGoes) {
  auto& fade = Prepare<FadeInOnEnable>();
  fade.FadeInAndOut();
  for (const auto& [seconds, alpha] : {std::pair{0.25, 0.25}, {1.25, 1}, {1.25, 0.25}}) {
    world.Seconds(seconds);
    EXPECT_NEAR(Beside<Image>(fade).alpha, alpha, 0.06);
  }
  world.Seconds(0.4);
  EXPECT_FALSE(fade.Owner().IsActive());
  fade.duration = 0;
  fade.Owner().SetActive(true);
  EXPECT_EQ(Beside<Image>(fade).alpha, 1);
}

TEST_F(Motion, AFadeThatIsReplacedDoesNotFinish) {
  auto& fade = Prepare<FadeInOnEnableCanvas>();
  const auto& group = fade.Owner().Add<CanvasGroup>();
  diary->Follow(fade.onFinished, "finished");
  fade.durationOut = 2;
  fade.Owner().SetActive(true);
  world.Seconds(0.5);
  EXPECT_NEAR(group.alpha, 0.5, 0.05);
  fade.FadeOutAndDisable();
  world.Seconds(1.5);
  EXPECT_EQ(diary->Take(), "finished");
  EXPECT_EQ(group.alpha, 0);
  world.Seconds(1);
  EXPECT_FALSE(fade.Owner().IsActive());
  EXPECT_EQ(Beside<Image>(fade).alpha, 1);
}

TEST_F(Motion, AButtonGrowsUnderThePointerAndAClickTurnsItRoundWithoutAJump) {
  auto& button = Put<Button>();
  auto& effect = button.Owner().Add<PointerEnterExitEffect>();
  effect.enterAnimationSettings = Scaling(1, 2);
  effect.exitAnimationSettings = Scaling(2, 1);
  const auto scaleAfter = [&](double seconds) {
    world.Seconds(seconds);
    return button.GetTransform().LocalScale().x;
  };
  button.interactable = false;
  DragTo(kCentre);
  DragTo({});
  EXPECT_EQ(scaleAfter(0.5), 1);
  button.interactable = true;
  DragTo(kCentre);
  EXPECT_NEAR(scaleAfter(0.5), 1.5, 0.05);
  Click(kCentre);
  EXPECT_NEAR(scaleAfter(0.1), 1.45, 0.1);
  EXPECT_EQ(scaleAfter(1), 1);
}

TEST_F(Motion, AKeyChangesItsColourUnderThePointer) {
  auto& key = Put<ImageColorChanger>();
  key._baseColor = Color::white;
  key._colorAfterChange = Color::red;
  key.Owner().Add<OnPointerEnterKeyboardHandler>();
  DragTo(kCentre);
  EXPECT_EQ(Beside<Image>(key).color, Color::red);
  DragTo({});
  key.Owner().Add<ImageUtility>().HalfAlpha();
  EXPECT_EQ(Beside<Image>(key).color, (Color{1, 1, 1, 0.5f}));
}

TEST_F(Motion, ASliderIsFollowedOnlyWhileThatIsEnabled) {
  auto& number = Prepare<AutoFillAmountSlider>();
  number.scrollbar = &number.Owner().Add<Scrollbar>();
  number.text = &world.Add<Label>();
  number.minValue = 10;
  number.maxValue = 2;
  auto& volume = number.Owner().Add<AudioSourceSliderUI>();
  volume.audioSource = &world.Add<AudioSource>();
  volume.audioSource->volume = 0.333f;
  number.Owner().SetActive(true);
  EXPECT_EQ(number.text->text, "76");

  auto& children = world.Add<ScrollChildHandler>();
  children.scrollbar = number.scrollbar;
  children.objectsHolder = &children.GetTransform();
  for (int i = 0; i < 5; ++i) SceneObject::Make("Child", &children.GetTransform());
  children.ScrollbarChildMove(1);
  number.Owner().SetActive(false);
  children.ScrollbarChildMove(4);
  EXPECT_EQ(number.text->text, "60");
  EXPECT_EQ(volume.audioSource->volume, 0.25f);
}

TEST_F(Motion, AListGlidesToItsBottomWhileItGrowsAndThenLetsGo) {
  auto& view = Put<ScrollView>();
  view.content = &Put({}, {100, 500}, &view.GetTransform()).GetRect();
  view.content->SetPivot({0.5f, 1});
  view.SetVerticalPosition(1);
  auto& size = view.content->Owner().Add<RectTransformScaler>();
  view.Owner().Add<ScrollRectVerticalScroller>().ScrollToBottom();
  for (const float height : {1000.f, 2000.f, 4000.f}) {
    world.Seconds(0.3);
    size.SetHeight(height);
  }
  world.Seconds(1);
  EXPECT_LT(view.VerticalPosition(), 0.01);
  view.SetVerticalPosition(0.5f);
  world.Seconds(0.5);
  EXPECT_NEAR(view.VerticalPosition(), 0.5, 1e-3);
}

TEST_F(Motion, ABoardComesToFillTheViewFollowsItAndGoesHome) {
  auto& camera = world.Add<Camera>();
  camera.Owner().tag = "MainCamera";
  camera.fieldOfView = 90;
  camera.nearDistance = 1;  // sees 4 by 2 there
  auto& wall = SceneObject::Make("Wall").GetTransform();
  wall.SetPositionAndRotation({5, 0, 5}, Quaternion::Euler(0, 90, 0));
  wall.SetLocalScale(Vector3::one * 0.01f);
  auto& board = Put({100, 0}, {400, 100}, &wall).GetRect();
  auto& snap = board.Owner().Add<CanvasScreenSnap>();
  const auto home = board.WorldCorners();
  const auto isAt = [&](Vector3 lowerLeft, Vector3 upperRight, float within) {
    const auto corners = board.WorldCorners();
    return Distance(corners[0], lowerLeft) < within && Distance(corners[2], upperRight) < within;
  };

  snap.SnapToggle();
  world.Frames();
  EXPECT_TRUE(isAt(home[0], home[2], 0.3f));
  EXPECT_FALSE(snap.IsSnapped());
  camera.GetTransform().Move({0, 10, 0});
  world.Seconds(1.1);
  EXPECT_TRUE(snap.IsSnapped());
  EXPECT_TRUE(isAt({-2, 9.5f, 1}, {2, 10.5f, 1}, 0.01f));

  snap.SnapToggle();
  world.Seconds(1.1);
  EXPECT_FALSE(snap.IsSnapped());
  EXPECT_EQ(board.Parent(), &wall);
  EXPECT_TRUE(isAt(home[0], home[2], 0.001f));
  EXPECT_THAT(camera.GetTransform().Children(), testing::IsEmpty());
}

TEST_F(Motion, AFillThatWasHiddenHalfWayCanStillBeBroken) {
  auto& fill = EmptyFill<ImageFillController>();
  fill.StartFillRoutine();
  world.Frames(6, 0.25);
  fill.Owner().SetActive(false);
  fill.Owner().SetActive(true);
  fill.StopFillRoutine();
  world.Seconds(10);
  EXPECT_EQ(diary->Take(), "start break");
  EXPECT_LT(Beside<Image>(fill).FillAmount(), 0.01f);
}

}  // namespace
}  // namespace zevrin::ui::widgets
