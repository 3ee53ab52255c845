#include "engine/animation/Animator.h"
#include "engine/platform/CommandLine.h"
#include "ui/widgets/Groups.h"
#include "ui/widgets/RadialMenu.h"
#include "ui/widgets/TabGroup.h"
#include "ui/widgets/TabbedMenu.h"
#include "ui/widgets/VariantPickers.h"
#include "ui/widgets/ZevRadialMenu.h"
#include "ui/widgets/tests/WidgetTest.h"

namespace zevrin::ui::widgets {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr Vector2 kMiddle{500, 250};

struct Choices : WidgetTest {
  std::vector<Ref<Button>> ThreeButtons(Transform* parent = nullptr) {
    return {&Put<Button>({}, {}, parent), &Put<Button>({}, {}, parent),
            &Put<Button>({}, {}, parent)};
  }
  static Image& ImageOf(const Ref<Button>& button) { return *button->Owner().Get<Image>(); }

  /// Four buttons, of which the third can't be chosen.
  RadialMenu& Ring() {
    auto& menu = Prepare<RadialMenu>({500, 500});
    menu.canvasGroup = &menu.Owner().Add<CanvasGroup>();
    menu.minRadius = 108;  // 50 on this screen
    menu.maxRadius = 200;
    for (int i = 0; i < 4; ++i) {
      auto& button = *menu.buttons.emplace_back(&world.Add<RadialButton>());
      button.targetGraphic = &button.Owner().Add<Image>();
      button.selectedColor = Color::red;
      if (i != 2) button.SetInteractable(true);
      diary->Follow(button.onClick, i);
    }
    menu.Owner().SetActive(true);
    return menu;
  }

  ZevRadialMenu& Pie(int count, float sector) {
    auto& menu = Prepare<ZevRadialMenu>();
    menu.angleOffset = sector;
    menu.selectionFollowerContainer = &Put({}, {}).GetRect();
    menu.textLabel = &world.Add<Label>();
    for (int i = 0; i < count; ++i) {
      auto& element = Put<ZevRadialMenuElement>({}, {}, &menu.GetTransform());
      element.button = &Put<Button>({}, {20, 20}, &element.GetTransform());
      element.button->OnClick.Wired().push_back({&menu, "OnElementClick", i});
      element.label = ToText(i);
      menu.elements.push_back(&element);
    }
    diary->Follow(menu.ElementClickAction);
    return menu;
  }
};

TEST_F(Choices, ATabGroupMarksTheButtonThatWasClicked) {
  auto& controller = Assets::Make<AnimatorController>("Tab");
  controller.bools["IsSelected"] = false;
  auto& group = world.Add<TabGroup>();
  const auto buttons = group.buttons = ThreeButtons();
  for (const auto& button : buttons) button->Owner().Add<Animator>().SetController(&controller);
  group.buttons.push_back(nullptr);
  const auto marks = [&] {
    std::string text;
    for (const auto& button : buttons) {
      text += button->Owner().Get<Animator>()->GetBool("IsSelected") ? 'x' : '-';
    }
    return text;
  };
  buttons[0]->interactable = false;
  EXPECT_THAT(group.GetActiveButtons(), ElementsAre(buttons[1], buttons[2]));
  buttons[1]->OnClick.Raise();
  EXPECT_EQ(marks(), "-x-");

  diary->Follow(buttons[2]->OnClick, "click");
  group.HighlightN(2);
  group.SelectN(2);
  EXPECT_EQ(marks(), "--x");
  EXPECT_EQ(diary->Take(), "click");
  group.HighlightN(5);
  world.Frames();
  EXPECT_EQ(marks(), "---");
  EXPECT_THAT(Warnings(), ElementsAre("[TabGroup] button is null"));
}

TEST_F(Choices, ATabBarTellsItsTabsAndChangesTheirSprites) {
  auto &on = Assets::Make<Texture>("On"), &off = Assets::Make<Texture>("Off");
  auto& menu = Prepare<TabbedMenu>();
  const auto tabs = ThreeButtons(&menu.GetTransform());
  tabs[1]->Owner().SetActive(false);
  for (const auto& tab : tabs) {
    tab->highlightedSprite = &on;
    tab->disabledSprite = &off;
    const auto index = menu.buttonEvents.size();
    diary->Follow(menu.buttonEvents.emplace_back(), index);
  }
  auto& first = tabs[0]->Owner().Add<Diary>();
  menu.Owner().SetActive(true);
  world.Frames();
  EXPECT_EQ(ImageOf(tabs[0]).sprite.Get(), &on);

  tabs[0]->OnClick.Raise();
  tabs[2]->interactable = false;
  tabs[2]->Owner().Add<ButtonUtility>().Invoke();
  world.Frames();
  EXPECT_EQ(diary->Take(), "1") << "the inactive one is no tab";
  EXPECT_EQ(first.Take(), "False");
  menu.SelectAndInvoke(5);
  world.Frames();
  EXPECT_EQ(ImageOf(tabs[0]).sprite.Get(), &off);
  EXPECT_EQ(ImageOf(tabs[2]).sprite.Get(), &on);
  EXPECT_THAT(Warnings(), IsEmpty());
}

TEST_F(Choices, PickersShowTheChosenVariantAlone) {
  auto& colors = Prepare<SelectColorVariantUI>();
  auto& sprites = colors.Owner().Add<SelectImageVariantUI>();
  const auto buttons = colors.buttons = sprites.buttons = ThreeButtons();
  colors.selectedColor = Color::red;
  colors.SelectVariable = &Assets::Make<SharedInt>("Hair");
  sprites.selectedSprite = &Assets::Make<Texture>("Chosen");
  colors.initialSelectedIndex = sprites.initialSelectedVariant = 1;
  colors.Owner().SetActive(true);
  for (const int chosen : {1, 2}) {
    EXPECT_EQ(colors.SelectVariable->Get(), chosen);
    for (int i = 0; i < 3; ++i) {
      const Image& image = ImageOf(buttons[static_cast<std::size_t>(i)]);
      EXPECT_EQ(image.color, i == chosen ? Color::red : Color::clear);
      EXPECT_EQ(image.sprite == sprites.selectedSprite, i == chosen);
    }
    buttons[2]->OnClick.Raise();
  }
}

TEST_F(Choices, LeafingButtonsDoOnlyWhatTheyWereToldLast) {
  auto& variants = world.Add<ElementVariantsUI>();
  variants.prevButton = &Put<Button>();
  variants.nextButton = &Put<Button>();
  int place = 0;
  for (const int step : {1, 10}) {
    variants.Initialize([&, step] { place -= step; }, [&, step] { place += 2 * step; });
  }
  variants.prevButton->OnClick.Raise();
  variants.nextButton->OnClick.Raise();
  EXPECT_EQ(place, 10);
}

TEST_F(Choices, OneGroupIsShownAtATime) {
  auto& all = world.Add<BaseGroupsUI>();
  for (int i = 0; i < 2; ++i) {
    all.groups.emplace_back(&Put<CanvasGroup>().Owner().Add<GroupUI>())
        ->objToActivate.push_back(&SceneObject::Make("Part"));
  }
  all.ShowGroup(1);
  all.ShowGroup(2);
  EXPECT_FALSE(all.groups[0]->objToActivate[0]->IsActive());
  EXPECT_EQ(all.groups[0]->canvasGroup->alpha, 0);
  EXPECT_TRUE(all.groups[1]->objToActivate[0]->IsActive());
  EXPECT_THAT(Warnings(), ElementsAre(testing::EndsWith("index:2 count:2")));
}

TEST_F(Choices, ARingTakesClicksByDirectionCounterClockwise) {
  const auto& menu = Ring();
  for (const Vector2 way : {Vector2{0, 60}, {-60, 50}, {0, -60}, {40, 0}, {210, 0}, {60, 0}}) {
    Click(kMiddle + way);
  }
  EXPECT_EQ(diary->Take(), "0 1 3");
  EXPECT_EQ(menu.buttons[3]->targetGraphic->color, Color::red);
  EXPECT_EQ(menu.buttons[1]->targetGraphic->color, Color::clear);
}

TEST_F(Choices, OnAPhoneARingFollowsTheFingerEvenBesideAMouse) {
  CommandLine::Set({"test", "--platform", "Android"});
  Ring();
  devices.touchscreen.Begin(0, kMiddle + Vector2{-100, 0});
  devices.touchscreen.End(0, kMiddle + Vector2{-100, 0});
  world.Frames(2);
  EXPECT_EQ(diary->Take(), "1");
}

TEST_F(Choices, APieFollowsTheMouseClockwiseAndAPressCountsOnce) {
  auto& menu = Pie(8, 45);
  menu.Owner().SetActive(true);
  DragTo(kMiddle + Vector2{-5, 100});
  EXPECT_EQ(menu.textLabel->text, "0");
  Press(kMiddle + Vector2{5, 0});
  world.Frames(5);
  Release();
  EXPECT_FALSE(menu.elements[0]->IsHighlighted());
  EXPECT_NE(ImageOf(menu.elements[2]->button).stateTint, Color::white);
  EXPECT_TRUE(Same(menu.selectionFollowerContainer->Up(), Vector3::right));
  EXPECT_TRUE(Same(menu.elements[2]->GetTransform().Up(), Vector3::right));
  EXPECT_TRUE(Same(menu.elements[2]->button->GetTransform().Up(), Vector3::up));
  Type(Key::Enter);
  EXPECT_EQ(diary->Take(), "2 2");
  EXPECT_THAT(Warnings(), IsEmpty());
}

TEST_F(Choices, APieChoosesOnThePageThatIsShownAndKeepsWhatAStickChose) {
  auto& stick = Input::Add("Joystick");
  auto& menu = Pie(25, 360.f / 11);
  menu.useGamepad = true;
  menu.Owner().SetActive(true);
  menu.SelectPage(1);
  for (std::size_t i = 0; i < 25; ++i) {
    EXPECT_EQ(menu.elements[i]->Owner().IsActive(), i >= 11 && i <= 21);
  }
  for (const Vector2 way : {Vector2::right, Vector2::zero}) {
    stick.Send("stick", way);
    world.Frames();
  }
  Type(Key::Enter);
  menu.SelectPage(2);  // has nothing there
  Type(Key::Enter);
  EXPECT_EQ(diary->Take(), "14");
  for (int i = 0; i < 3; ++i) menu.SelectPrevPage();
  EXPECT_FALSE(menu.Owner().IsActive());
  EXPECT_EQ(menu.Page(), 0);
}

TEST_F(Choices, APieThatIsNotLazyNamesTheButtonUnderThePointer) {
  auto& menu = Pie(1, 360);
  menu.useLazySelection = false;
  menu.Owner().SetActive(true);
  DragTo({});
  DragTo(kMiddle);
  EXPECT_EQ(menu.textLabel->text, "0");
  DragTo({});
  EXPECT_EQ(menu.textLabel->text, "");
}

}  // namespace
}  // namespace zevrin::ui::widgets
