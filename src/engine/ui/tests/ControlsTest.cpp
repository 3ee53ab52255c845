/*
 * Checks buttons, toggles, sliders, scroll views and dropdowns by working them with a simulated
 * mouse and keyboard. Controls are put around the middle of the screen, at pixel (500, 250), and
 * the clicks and drags are reckoned from there. Listeners in the same world record what the events
 * tell, so a test can also show that a change was not told. The last test does the same with a
 * screen loaded from a scene file.
 */
#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

struct ControlsTest : UiTest {
  // Adds a recorder to the world and hooks it to the event. Its values then hold what was told, in
  // order, so a missing or a doubled event shows up in a comparison.
  template <class T, class E>
  Heard<T>& Listen(E& event) {
    auto& heard = world.Add<Heard<T>>();
    event.Add(&heard, &Heard<T>::Hear);
    return heard;
  }
};

TEST_F(ControlsTest, AButtonIsClickedWhileItAndTheGroupsAboveAllowIt) {
  struct Counter : Component {
    int clicks = 0;
    void Count() { ++clicks; }
  };
  auto& counter = world.Add<Counter>();
  auto& panel = Put<CanvasGroup>();
  auto& button = Put<Button>({}, {50, 50}, &panel.GetTransform());
  button.OnClick.Add(&counter, &Counter::Count);
  // True for exactly one more click, so a button that reports a click twice fails as well.
  const auto clicksOnce = [&] {
    const int before = counter.clicks;
    Click({500, 250});
    return counter.clicks == before + 1;
  };
  EXPECT_TRUE(clicksOnce());
  button.interactable = false;
  EXPECT_FALSE(clicksOnce());
  button.interactable = true;
  panel.interactable = false;
  EXPECT_FALSE(clicksOnce());
  EXPECT_LT(button.Owner().Get<Image>()->stateTint.a, 1);
  panel.interactable = true;
  EXPECT_TRUE(clicksOnce());

  Type(Key::Enter);
  EXPECT_EQ(counter.clicks, 2) << "Enter isn't meant for what was clicked last";
  // A click doesn't make the button the target of Enter; it has to be selected for that.
  button.Select();
  Type(Key::Enter);
  EXPECT_EQ(counter.clicks, 3);
  button.Owner().SetActive(false);
  // Raising the event from code reaches the listener even though the button's object is switched
  // off.
  button.OnClick.Raise();
  EXPECT_EQ(counter.clicks, 4);
}

TEST_F(ControlsTest, AButtonShowsItsState) {
  auto& button = Put<Button>();
  auto& image = *button.Owner().Get<Image>();
  image.sprite = &Texture::Make("Normal", 1, 1);
  button.pressedSprite = &Texture::Make("Pressed", 1, 1);
  Press({500, 250});
  EXPECT_EQ(image.Picture(), button.pressedSprite);
  Release();
  EXPECT_EQ(image.Picture(), image.sprite);
  EXPECT_LT(image.stateTint.r, 1) << "the mouse is still over it";
  button.SetEnabled(false);
  EXPECT_EQ(image.stateTint, Color::white);
}

TEST_F(ControlsTest, AToggleTellsWhatIsNew) {
  auto& toggle = Put<Toggle>();
  // The mark is 300 to the right, away from the click in the middle.
  toggle.mark = &Put({300, 0});
  auto& heard = Listen<bool>(toggle.OnValueChanged);
  Click({500, 250});
  EXPECT_TRUE(toggle.IsOn());
  EXPECT_TRUE(toggle.mark->IsEnabled());
  // It is on already, so nothing is told. The silent change after it isn't told either, but it
  // makes the call by name a real change, which gives the second true.
  toggle.SetIsOn(true);
  toggle.SetSilently(false);
  EXPECT_FALSE(toggle.mark->IsEnabled());
  Types::Call(toggle, "isOn", {true});
  EXPECT_THAT(heard.values, ElementsAre(true, true));
}

TEST_F(ControlsTest, ASliderFollowsThePointerWithinItsLimits) {
  auto& slider = Put<Slider>({0, 0}, {200, 20});
  // 8 is set before the limits and must still be there once they allow it.
  slider.SetSilently(8);
  slider.minValue = -10;
  slider.maxValue = 10;
  slider.wholeNumbers = true;
  slider.handle = &Put({}, {10, 0}, &slider.GetTransform()).GetRect();
  EXPECT_EQ(slider.Value(), 8) << "whatever was set first";
  auto& heard = Listen<float>(slider.OnValueChanged);
  // The slider covers the pixels 400 to 600 for -10 to 10. The middle gives 0; 552 gives 5.2,
  // rounded to 5; 900 is beyond the end and gives 10.
  Press({500, 250});
  DragTo({552, 250});
  DragTo({900, 250});
  Release();
  EXPECT_THAT(heard.values, ElementsAre(0, 5, 10));
  EXPECT_EQ(slider.handle->LocalPosition().x, 100);
}

TEST_F(ControlsTest, AScrollViewShowsAPartAndItsBarHowMuch) {
  auto& view = Put<ScrollView>({0, 0}, {100, 100});
  view.Owner().Add<ClipArea>();
  view.verticalBar = &Put<Scrollbar>({200, 0}, {10, 100});
  view.verticalBar->vertical = true;
  view.content = &Put({0, 0}, {100, 400}, &view.GetTransform()).GetRect();
  auto& row = Put<ScrollView>({0, 0}, {100, 400}, view.content.Get());
  row.content = &Put({0, 0}, {300, 400}, &row.GetTransform()).GetRect();
  // The row moves sideways only, so a slanting drag is shared: its x goes to the row and its y to
  // the view around it.
  row.vertical = false;
  // Position 1 is the top. The content is 300 taller than the view, so its middle lies 150 below
  // the view's middle.
  view.SetVerticalPosition(1);
  EXPECT_EQ(view.content->LocalPosition().y, -150);

  devices.mouse.MoveTo({500, 250});
  // One notch moves the content by 40, from -150 to -110. The bar's size is the visible share, 100
  // of 400.
  devices.mouse.Turn({0, -1});
  world.Frames();
  EXPECT_EQ(view.content->LocalPosition().y, -110);
  EXPECT_FLOAT_EQ(view.verticalBar->size, 0.25f);
  Press({500, 250});
  DragTo({530, 280});
  Release();
  EXPECT_EQ(view.content->LocalPosition(), (Vector3{0, -80, 0}));
  EXPECT_EQ(row.content->LocalPosition().x, 30);
  // The bar reaches from y = 200 to 300, so this click is at its lower end and scrolls to the
  // bottom.
  Click({700, 200});
  EXPECT_EQ(view.VerticalPosition(), 0);

  view.content->SetHeight(200);
  world.Frames();
  EXPECT_EQ(view.VerticalPosition(), 0) << "its lower edge stays at the view's";
  // Content of 50 is smaller than the view of 100. Its middle is then (100 - 50) / 2 = 25 above
  // the view's.
  view.content->SetHeight(50);
  world.Frames();
  EXPECT_EQ(view.content->LocalPosition().y, 25) << "it lies at the top";
}

/// As a scene can wire it.
struct OptionAdder : Component {
  Ref<Dropdown> to;
  // Runs whenever a copy is switched on, so the list of options grows while the dropdown is still
  // opening.
  void WhenEnabled() override {
    if (to) to->AddOptions(std::vector<std::string>(100, "more"));
  }
};
BOOST_DESCRIBE_STRUCT(OptionAdder, (), (to))

TEST_F(ControlsTest, ADropdownOffersItsOptions) {
  auto& dropdown = Put<Dropdown>({0, 0}, {100, 20});
  // The list covers y = 140 to 240 on the screen and the item 220 to 240, so a click at 230 meets
  // an item.
  auto& list = Put({0, -60}, {100, 100}, &dropdown.GetTransform());
  auto& item = Put<Label>({0, 40}, {100, 20}, &list.GetTransform());
  dropdown.list = &list.Owner();
  dropdown.itemTemplate = &item.Owner();
  dropdown.caption = &world.Add<Label>();
  dropdown.Close();
  auto& heard = Listen<int>(dropdown.OnValueChanged);

  dropdown.AddOptions({"red", "green"});
  EXPECT_EQ(dropdown.caption->text, "red");
  EXPECT_FALSE(list.Owner().IsActive());
  Click({500, 250});
  ASSERT_TRUE(list.Owner().IsActive());
  // Both copies are under the pointer, and the later one, in front, gets the click.
  Click({500, 230});  // the copies lie over one another
  EXPECT_FALSE(list.Owner().IsActive());
  EXPECT_EQ(dropdown.caption->text, "green");

  Click({500, 250});
  Click({10, 10});
  EXPECT_FALSE(list.Owner().IsActive());
  // Clearing sets the value back to 0 without telling, so the 1 from the choice of "green" stays
  // the one thing heard.
  dropdown.ClearOptions();
  EXPECT_EQ(dropdown.Value(), 0);
  EXPECT_THAT(heard.values, ElementsAre(1));

  Types::Add<OptionAdder>();
  dropdown.AddOptions({"red", "green"});
  dropdown.itemTemplate = &Put<Label>({}, {100, 20}, &dropdown.GetTransform()).Owner();
  dropdown.itemTemplate->SetActive(false);
  dropdown.itemTemplate->Add<OptionAdder>().to = &dropdown;
  // Copies are made for the 2 options there were before, and each adds 100: 2 + 2 * 100 = 202.
  // Going on to the added ones would make more copies, which add more, without end.
  dropdown.Open();
  EXPECT_EQ(dropdown.options.size(), 202) << "one entry each for the two that there were";
}

TEST_F(ControlsTest, ASceneFileMakesAScreenThatWorksAndSoDoItsCopies) {
  Assets::AddFolder(TEST_ASSETS);
  // The fixture's own canvas must not mix with the one from the file.
  canvas->Owner().SetActive(false);
  auto* menu = Template("scenes/Menu");
  ASSERT_TRUE(menu);
  SceneObject& copy = Copy(*menu);
  world.Frames();
  const auto* label = copy.GetDownwards<Label>();
  EXPECT_EQ(label->text, "Failed");
  EXPECT_EQ(label->GetRect().Size(), (Vector2{300, 80}));
  EXPECT_EQ(copy.GetDownwards<Slider>()->Value(), 1) << "and nobody was told of that";
  Click({980, 20});
  EXPECT_EQ(label->text, "2");
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

}  // namespace
}  // namespace engine
