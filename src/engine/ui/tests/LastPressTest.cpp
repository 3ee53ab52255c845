/*
 * Checks when a press counts that falls where the last one fell. Buttons made by Add write their
 * names into a list of the fixture; mouse clicks, finger taps and a ray's trigger press them, and
 * Clicked hands the list over and empties it. What decides is the time that world.Seconds lets
 * pass between presses, and whether the pointer has moved. Where the last press fell outlasts the
 * button it hit, so a loop presses elsewhere or waits before its next round.
 */
#include "engine/ui/LastPress.h"

#include <functional>

#include "engine/core/Visit.h"
#include "engine/input/InputAsset.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/RayPointer.h"
#include "engine/ui/ScreenBoard.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

/// Notes its button's clicks, and does what they do.
struct Doer : Component {
  std::vector<std::string>* clicked = nullptr;
  std::function<void()> work;
  // Notes the name before the work runs, which may hide this very button.
  void Do() {
    clicked->push_back(Owner().name);
    if (work) work();
  }
};

struct LastPressTest : UiTest {
  // The centre of the screen of 1000 by 500, where Put places a piece that is given no position.
  static constexpr Vector2 kMiddle{500, 250};

  // With mustBeSeen a button that newly comes under the last press lets presses go by for a while.
  // The work can also be set later through the Doer, where it needs buttons that don't exist yet.
  Button& Add(const char* name, bool mustBeSeen, std::function<void()> work = {},
              Vector2 position = {}, Transform* parent = nullptr) {
    auto& button = Put<Button>(position, {44, 44}, parent);
    button.Owner().name = name;
    button.mustBeSeen = mustBeSeen;
    auto& doer = button.Owner().Add<Doer>();
    doer.clicked = &clicked;
    doer.work = std::move(work);
    button.OnClick.Add(&doer, &Doer::Do);
    return button;
  }
  void Tap(Vector2 place) {
    devices.touchscreen.Begin(1, place);
    world.Frames();
    devices.touchscreen.End(1, place);
    world.Frames();
  }
  std::vector<std::string> Clicked() { return std::exchange(clicked, {}); }

  std::vector<std::string> clicked;
};

TEST_F(LastPressTest, WhatCostsCountsOnlyOnceHeCouldSeeItWhereHePressedBefore) {
  const auto click = [this](Vector2 place) { Click(place); };
  const auto tap = [this](Vector2 place) { Tap(place); };
  for (const auto& press : std::vector<std::function<void(Vector2)>>{click, tap}) {
    // The time between the press and the change, none or three seconds, must not count as time to
    // look at pay, which appears only afterwards.
    for (const double answer : {0.0, 3.0}) {
      auto& next = Add("next", true);
      press(kMiddle);
      world.Seconds(answer);
      next.Owner().SetActive(false);
      auto& pay = Add("pay", true);
      ASSERT_THAT(Clicked(), ElementsAre("next"));
      // Four presses 0.3 s apart take 1.2 s, more than the 0.5 s that suffice below, and yet none
      // counts: each press starts the wait anew. The slips of 4 pixels show that the place need
      // not be the same to the pixel.
      for (const float slip : {4, -4, 4, -4}) {
        world.Seconds(0.3);
        press(kMiddle + Vector2{slip, 2});
      }
      EXPECT_THAT(Clicked(), IsEmpty()) << "an impatient one doesn't look";
      world.Seconds(0.5);
      press(kMiddle);
      EXPECT_THAT(Clicked(), ElementsAre("pay"));
      pay.Owner().SetActive(false);
      // Takes the last press far from the middle. Otherwise the next round's first button, which
      // must be seen too, would appear under it and let its press go by.
      press({10, 10});
    }
  }

  auto& next = Add("next", true);
  Click(kMiddle);
  next.Owner().SetActive(false);
  Add("pay", true);
  // Goes 200 pixels away and back between the two clicks, so pay counts without any wait.
  DragTo({700, 250});
  Click(kMiddle);
  EXPECT_THAT(Clicked(), ElementsAre("next", "pay")) << "he has moved there";
}

TEST_F(LastPressTest, WhoeverKnowsTheWayByHeartNoticesNothing) {
  struct Case {
    const char* what;
    std::function<void(Transform& screen)> build;
    std::vector<Vector2> presses;
    std::vector<std::string> expected;
  };
  // 44 pixels is a button's width: the second key touches the first, and this is its middle.
  const Vector2 beside = kMiddle + Vector2{44, 0};
  const auto hide = [](Button& button) { button.Owner().SetActive(false); };
  const Case cases[] = {{"two keys of a keypad",
                         [&](Transform& screen) {
                           Add("1", true, {}, {0, 0}, &screen);
                           Add("2", true, {}, {44, 0}, &screen);
                         },
                         {kMiddle, beside, kMiddle, beside, beside},
                         {"1", "2", "1", "2", "2"}},
                        {"a stepper",
                         [&](Transform& screen) { Add("+", true, {}, {}, &screen); },
                         {kMiddle, kMiddle, kMiddle, kMiddle},
                         {"+", "+", "+", "+"}},
                        {"a list that is cleared, but not what comes after it",
                         [&](Transform& screen) {
                           // All three lie on one spot and only x1 shows at first. Its click shows
                           // x2, which counts at once as it need not be seen. The click on x2
                           // shows pay, which must be seen, so the third and fourth presses do
                           // nothing.
                           auto& pay = Add("pay", true, {}, {}, &screen);
                           hide(pay);
                           auto& last = Add("x2", false, {}, {}, &screen);
                           // Set only now because it needs the button itself. It runs after build
                           // has returned; what it holds by reference are the buttons, which live
                           // on in the scene.
                           last.Owner().Get<Doer>()->work = [&, hide] {
                             hide(last);
                             pay.Owner().SetActive(true);
                           };
                           hide(last);
                           auto& first = Add("x1", false, {}, {}, &screen);
                           first.Owner().Get<Doer>()->work = [&, hide] {
                             hide(first);
                             last.Owner().SetActive(true);
                           };
                         },
                         {kMiddle, kMiddle, kMiddle, kMiddle},
                         {"x1", "x2"}},
                        {"a menu and its entry",
                         [&](Transform& screen) {
                           auto& menu = Add("menu", false, {}, {}, &screen);
                           // Made after the menu and so in front of it once it shows: the second
                           // click reaches the entry.
                           auto& entry = Add("entry", false, {}, {}, &screen);
                           hide(entry);
                           menu.Owner().Get<Doer>()->work = [&] { entry.Owner().SetActive(true); };
                         },
                         {kMiddle, kMiddle},
                         {"menu", "entry"}}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    // Each case has its own object under the canvas, so hiding that one clears away all its
    // buttons. The click in the corner then lets the next case start afresh.
    auto& screen = Put().Owner();
    each.build(screen.GetTransform());
    world.Frames();
    for (const Vector2 place : each.presses) {
      Click(place);
      world.Seconds(0.05);
    }
    EXPECT_EQ(Clicked(), each.expected);
    screen.SetActive(false);
    Click({10, 10});
  }
}

/// As a stand does in the world, whose key is the trigger.
struct Opener : Component {
  // Set anew in each round before the first pull, as the last round's panel has been destroyed.
  Ref<SceneObject> panel;
  void Open(ActionContext) { panel->SetActive(true); }
};

TEST_F(LastPressTest, WhatAHandsTriggerHasOpenedTakesNoPullUntilHeCouldSeeIt) {
  // One action serves both ends: it opens the panel through Opener and is also the hand's press,
  // so a pull that opens pay might press it as well.
  auto& actions = InputAsset::Make(ParseJson(R"({"version": 1, "name": "Hands", "maps": [
    {"name": "Right", "actions": [{"name": "Pull", "type": "Button"}],
     "bindings": [{"path": "<Keyboard>/e", "action": "Pull"}]}]})"));
  actions.Enable();
  auto& opener = world.Add<Opener>();
  actions.FindAction("Pull")->OnPerformed.Add(&opener, &Opener::Open);
  world.Add<Camera>().Owner().tag = "MainCamera";
  world.Add<ScreenBoard>().GetTransform().SetPosition({0, 0, 2});
  auto& hand = world.Add<RayPointer>();
  hand.press = actions.FindAction("Pull");
  // The ray starts at {0.3, -0.4, 0} and goes through {0, 0, 2}, the middle of the board. Three
  // times as far it goes through {-0.6, 0.8, 6}, the middle of the stall. So the hand meets either
  // panel without being moved.
  hand.GetTransform().SetPositionAndRotation({0.3f, -0.4f, 0},
                                             Quaternion::LookRotation({-0.3f, 0.4f, 2}));
  // Its front is at z 7.5, behind both panels, so the ray meets something even while none is open.
  auto& wall = world.Add<BoxCollider>();
  wall.SetSize({20, 20, 1});
  wall.GetTransform().SetPosition({0, 0, 8});

  auto& stall = SceneObject::Make("Stall").Add<Canvas>();
  stall.renderMode = RenderMode::World;
  stall.GetTransform().SetPosition({-0.6f, 0.8f, 6});
  stall.GetTransform().SetLocalScale(Vector3::one * 0.01f);
  for (Transform* place : {&canvas->GetTransform(), &stall.GetTransform()}) {
    SCOPED_TRACE(place->Owner().name);
    auto& pay = Add("pay", true, {}, {}, place).Owner();
    pay.SetActive(false);
    opener.panel = &pay;
    world.Frames(2);
    // The first pull opens pay, and the next two, 0.25 s after one another, must not press it. The
    // pause of 0.6 s lets the fourth count. A press by the third would show only in the last
    // expectation, which allows a single name.
    for (const double pause : {0.25, 0.25, 0.6}) {
      EXPECT_THAT(clicked, IsEmpty());
      Type(Key::E);
      EXPECT_TRUE(pay.IsActive());
      world.Seconds(pause);
    }
    Type(Key::E);
    world.Frames();
    EXPECT_THAT(Clicked(), ElementsAre("pay"));
    DestroyNow(&pay);
    // Longer than the pause after which a pull counted, so the last pull has no hold on the next
    // round.
    world.Seconds(1);
  }
}

TEST_F(LastPressTest, WhoeverScrollsHasSeenWhatComes) {
  auto& view = Put<ScrollView>();
  // The content is 200 high in a view of 100 and begins with the upper edges level, from -150 to
  // 50. So first, at 50 within it, lies on the middle, and second 50 below.
  view.content = &Put({0, -50}, {100, 200}, &view.GetTransform()).GetRect();
  view.vertical = true;
  Add("first", true, {}, {0, 50}, view.content.Get());
  Add("second", true, {}, {0, 0}, view.content.Get());
  Click(kMiddle);
  EXPECT_THAT(Clicked(), ElementsAre("first"));
  // Brings second exactly to the middle; the small turn of the wheel then is his scrolling. Only a
  // frame passes before the click, and yet second counts.
  view.content->SetLocalPosition({0, 0, 0});
  devices.mouse.Turn({0, -0.01f});
  world.Frames();
  Click(kMiddle);
  EXPECT_THAT(Clicked(), ElementsAre("second"));
}

TEST_F(LastPressTest, ADoubleClickOnADropdownChoosesNothing) {
  auto& dropdown = Put<Dropdown>({0, 0}, {100, 20});
  auto& list = Put({0, 0}, {100, 100}, &dropdown.GetTransform());
  auto& item = Put({0, 0}, {100, 20}, &list.GetTransform());
  dropdown.list = &list.Owner();
  dropdown.itemTemplate = &item.Owner();
  dropdown.Close();
  dropdown.AddOptions({"red", "green"});
  // The first click opens the list, whose items lie over the dropdown, so the second falls on an
  // item. As 0 is also the number of red, the value alone would not tell that choice from none; so
  // the list must still be open too.
  Click(kMiddle);
  Click(kMiddle);
  EXPECT_EQ(dropdown.Value(), 0);
  EXPECT_TRUE(list.Owner().IsActive());
  world.Seconds(0.5);
  Click(kMiddle);
  EXPECT_EQ(dropdown.Value(), 1) << "that lies over the other";
}

TEST_F(LastPressTest, WhatHeChoosesByASliderOfASpaceOutlastsTheVisit) {
  struct Dresser : Component {
    Ref<SharedInt> skin;
    void Wear(float value) { skin->Set(static_cast<int>(value)); }
  };
  auto& skin = Assets::Make<SharedInt>("Skin");
  skin.mayAllChange = true;
  auto& slider = Put<Slider>({0, 0}, {200, 20});
  slider.maxValue = 10;
  auto& dresser = slider.Owner().Add<Dresser>();
  dresser.skin = &skin;
  slider.OnValueChanged.Add(&dresser, &Dresser::Wear);
  Foreign::Mark(slider.Owner());
  Press({440, 250});
  DragTo({500, 250});
  // The slider reaches from x 400 to 600, and 560 is four fifths of that way, hence a value well
  // above 6 of 10.
  DragTo({560, 250});
  Release();
  const int chosen = skin.Get();
  // Makes sure that the drag has changed the variable; otherwise the last line could hold for one
  // that was never touched.
  EXPECT_GT(chosen, 6);
  Visit::End();
  EXPECT_EQ(skin.Get(), chosen);
}

}  // namespace
}  // namespace engine
