#include "engine/loop/Clock.h"
#include "engine/text/Culture.h"
#include "engine/text/DateTime.h"
#include "engine/ui/Button.h"
#include "ui/widgets/Beside.h"
#include "ui/widgets/LabelBehaviours.h"
#include "ui/widgets/Readouts.h"
#include "ui/widgets/TextSetters.h"
#include "ui/widgets/tests/WidgetTest.h"

namespace zevrin::ui::widgets {
namespace {

using namespace engine;
using namespace std::chrono_literals;
using testing::ElementsAre;

struct Texts : WidgetTest {
  template <class T>
  T& OnLabel() {
    return world.Add<Label>().Owner().Add<T>();
  }
};

TEST_F(Texts, EachSetterUsesItsFormatInItsOwnWay) {
  Culture::SetCurrent("de");
  const struct {
    const char *type, *format, *call;
    Value value;
    const char* shown;
  } cases[] = {
      {"TextSetter", "{0:F2}", "SetTextValue", 3.14159f, "3,14"},
      {"TextSetter", "Score: {0}", "SetTextValue", "7", "7"},
      {"SetText", "<{0:F2}>", "SetTextValue", 3.14159f, "<3,14159>"},
      {"TextSetterTMPro", "Score: {0}", "SetTextValue", "7", "Score: 7"},
      {"TextSetterTMPro", "Score: {0}", "text", "7", "7"},
      {"TextSetterTMPro", "{0:N0}", "SetTextValue", std::int64_t{5'000'000'000}, "5.000.000.000"},
      {"TextSetterTMPro", "{0}", "SetTextValue", true, "True"},
      {"TextSetterTMPro", "{0}", "SetTextValue", Vector2Int{1, 2}, "(1, 2)"},
      {"TextSetter", "{0:HH:mm}", "SetTextValue", DateTime({.hour = 18, .minute = 5}), "18:05"},
      {"TextSetterTMPro", "{0}", "SetTextValue", &canvas->Owner(), "Canvas"},
      {"TextSetterTMPro", R"({0:mm\:ss\.f})", "SetTextValueFromTimespan", 65.1f, "01:05.1"},
  };
  for (const auto& each : cases) {
    const auto& label = world.Add<Label>();
    auto& setter = label.Owner().Add(each.type);
    Types::Call(setter, "textFormat", {each.format});
    Types::Call(setter, each.call, {each.value});
    EXPECT_EQ(label.text, each.shown) << each.type;
  }
}

TEST_F(Texts, OnlyAChangeIsTold) {
  auto& setter = OnLabel<TextSetterTMPro>();
  diary->Follow(setter.onTextChanged, "changed");
  diary->Follow(setter.onTextChangedToEmpty, "empty");
  for (const auto* text : {"", "a", "a", "", ""}) setter.SetText(text);
  EXPECT_EQ(diary->Take(), "changed changed empty");
}

TEST_F(Texts, AMemberIsShownWhenTheSceneSaysSo) {
  const auto objects = BuildObjects(ParseJson(R"({"objects": [
    {"name": "Source", "components": [{"type": "Label", "text": "first"}]},
    {"name": "Once", "components": [{"type": "Label"}, {"type": "SetTextFromMember",
      "onStart": true, "getMember": {"of": "Source", "member": "text"}}]},
    {"name": "Always", "components": [{"type": "Label"}, {"type": "TextSetterTMPro"},
      {"type": "SetTextFromMember", "onUpdate": true, "textTarget": ".",
       "getMember": {"of": "Source", "member": "text"}}]},
    {"name": "Nothing", "components": [{"type": "Label"},
      {"type": "SetTextFromMember", "onUpdate": true}]},
    {"name": "Tabs", "components": [{"type": "Button"}, {"type": "Image"}, {"type": "TabbedMenu",
      "buttonEvents": [[{"to": "Source", "call": "text", "with": "second"}]]}]}]})"),
                                    "Texts");
  world.Frames();
  objects[4]->Send("InvokeSelected");
  world.Frames(2);
  EXPECT_EQ(objects[1]->Get<Label>()->text, "first");
  EXPECT_EQ(objects[2]->Get<Label>()->text, "second");
  EXPECT_THAT(Warnings(), ElementsAre("[SetTextFromMember] Member not assigned"));
}

TEST_F(Texts, ButtonsThatAreMadeAfterAClearingStayAndTellTheirNames) {
  auto& list = Put<StringEventButtons>();
  list.buttonTemplate = &Prepare<Button>().Owner();
  OnLabel<TextSetter>().GetTransform().SetParent(&list.buttonTemplate->GetTransform());
  diary->Follow(list.OnButtonClickEvent);
  list.AddButton("Old");
  list.ClearButtons();
  list.AddButton("New");
  world.Frames();
  ASSERT_EQ(list.GetTransform().Children().size(), 1u);
  EXPECT_EQ(list.Owner().GetDownwards<Label>()->text, "New");
  list.Owner().GetDownwards<Button>()->OnSubmit();
  EXPECT_EQ(diary->Take(), "New");
}

TEST_F(Texts, ALabelFitsItsTextAndOpensOnlyLinksOfTheWeb) {
  auto& label = SceneObject::Make("Terms", &canvas->GetTransform()).Add<Label>();
  label.Owner().Add<TMProUGUIHyperlink>();
  auto& fit = label.Owner().Add<TextRectResizeHelper>();
  fit.controlWidth = fit.controlHeight = true;
  fit.padding = 2;
  for (const std::string address : {"https://home.test/terms", "file:///etc/passwd"}) {
    label.text = "<link=" + address + ">The terms of use, which are long</link>";
    world.Frames();
    Click({500, 250});
  }
  EXPECT_NEAR(label.GetRect().Size().x, label.PreferredWidth() + 2, 0.01);
  EXPECT_THAT(world.platform.pages.opened, ElementsAre("https://home.test/terms"));
}

TEST_F(Texts, ASubmittedTextIsPassedOnOnce) {
  auto& field = Put<InputField>();
  auto& submit = field.Owner().Add<TMProOnSubmit>();
  diary->Follow(submit.onSubmit);
  diary->Follow(submit.onAfterSubmit, "after");
  submit.SetEnabled(false);
  submit.SetEnabled(true);
  Click({500, 250});
  Type("Hello");
  Type(Key::Enter);
  EXPECT_EQ(diary->Take(), "Hello after");
}

TEST_F(Texts, AClockChangesWithTheMinute) {
  SetLocalTimeZone("UTC");
  FrameClock::SetUtc(std::chrono::system_clock::time_point(14h + 5min + 40s + 500ms));
  auto& clock = Prepare<Clock>();
  clock.Owner().SetActive(true);
  diary->Follow(clock.OnTimeSet);
  clock.SetEnabled(false);
  clock.SetEnabled(true);
  world.Frames(76, 0.25);
  EXPECT_EQ(diary->Take(), "2:05 PM");
  world.Frames(4 * 65, 0.25);
  EXPECT_EQ(diary->Take(), "2:06 PM 2:07 PM");
}

TEST_F(Texts, TheGraphicsDeviceIsNamed) {
  const auto& label = Beside<Label>(OnLabel<DeviceTypeUI>());
  world.Frames();
  EXPECT_THAT(label.text, testing::MatchesRegex(".+\nOpenGL ES 3"));
}

}  // namespace
}  // namespace zevrin::ui::widgets
