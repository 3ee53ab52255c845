/*
 * Checks the parts from which screens are put together: texts for amounts and dates, layout on
 * demand, a row of buttons that switches panels, and the boxes into which a code is typed letter
 * by letter. Clicks and keys go through the test's input, so they take the way through the real
 * buttons and fields. The row of boxes hears of changes through the value events of its fields,
 * moves the focus itself and tells the whole code through one event.
 */
#include "engine/platform/Preferences.h"
#include "engine/text/DateTime.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/tests/UiTest.h"
#include "ui/AppUIHelper.h"
#include "ui/AuthorizationInputFieldHandler.h"
#include "ui/PanelSwitch.h"

namespace zevrin::ui {
namespace {

using namespace engine;
using testing::ElementsAre;

struct ScreenParts : UiTest {};

TEST_F(ScreenParts, AmountsPricesAndDatesReadAsPeopleExpect) {
  using Helper = AppUIHelper;
  const auto amount = Helper::DecimalToCurrencyText(Helper::ParseCurrency("9,876,543.25").value());
  // Parsing drops the commas; the text groups by spaces and has eight decimals, and just the part
  // before the point is made bold.
  EXPECT_EQ(Helper::BoldCurrencyText(amount), "<b>9 876 543</b>.25000000");
  EXPECT_EQ(Helper::DecimalToCurrencyText(-1500), "-1 500.00000000");
  EXPECT_FALSE(Helper::ParseCurrency("-1"));
  EXPECT_EQ(Helper::CreateUSDTPriceTMProUGUI_Bold("80", "80"), "<b>80</b> USDT");
  // Where the two prices differ, the first is struck out and the second is the one that counts.
  // Equal prices give a single figure.
  EXPECT_EQ(Helper::CreateUSDTPriceTMProUGUI_Bold("100", "80"),
            "<color=#f86132><s>100</s></color>  <b>80</b> USDT");

  SetLocalTimeZone("Europe/Berlin");
  Preferences::Set("LocalKey", 1);
  // The text is read as UTC. Berlin is two hours ahead in May, so 23:30 on the first becomes 01:30
  // on the second.
  EXPECT_EQ(Helper::LocalDateText("2026-05-01 23:30:00", Helper::DateFormatYears),
            "02 Mai 2026, 01:30");
  // A text that is no date gives an empty result instead of an exception.
  EXPECT_FALSE(Helper::LocalDateText("yesterday", Helper::DateFormat));
}

TEST_F(ScreenParts, ARefreshLaysOutAtOnce) {
  auto& column = Put<VerticalLayoutGroup>();
  auto& fitter = column.Owner().Add<ContentSizeFitter>();
  auto& rect = *column.Owner().Get<RectTransform>();
  Put({}, {10, 30}, &rect);
  // Without a fitter nothing is laid out and the height stays 0. With one, the height is right on
  // return, before a frame has passed.
  AppUIHelper::RefreshContentFitter(&rect, nullptr);
  EXPECT_EQ(rect.Size().y, 0);
  AppUIHelper::RefreshContentFitter(&rect, &fitter);
  EXPECT_EQ(rect.Size().y, 30);
  Put({}, {10, 30}, &rect);
  AppUIHelper::ForceRefresh(fitter);
  EXPECT_EQ(rect.Size().y, 60);
}

TEST_F(ScreenParts, ASwitchShowsThePanelOfTheButtonThatWasClicked) {
  auto& object = SceneObject::Make("Switch");
  object.SetActive(false);
  auto& panelSwitch = object.Add<PanelSwitch>();
  panelSwitch.awakeGroupIndex = 1;
  std::vector<Ref<SceneObject>> offMarks;
  for (const float x : {-200.f, 0.f, 200.f}) {
    auto& look = Put<Button>({x, 0}).Owner().Add<PanelSwitchButtonUI>();
    // The test keeps its own reference to the mark, so that it can check it independently of the
    // button.
    look.objectOff = offMarks.emplace_back(&SceneObject::Make("Off"));
    panelSwitch.panels.push_back({&world.Add<CanvasGroup>().Owner().Add<BasePanelUI>(), &look});
  }
  const auto shown = [&] {
    std::string text;
    for (std::size_t i = 0; i < 3; ++i) {
      text += panelSwitch.panels[i].Panel->IsPanelEnabled() ? 'x' : '-';
      // A button's off mark must be active exactly when its panel is hidden.
      EXPECT_EQ(offMarks[i]->IsActive(), text.back() == '-');
    }
    return text;
  };
  object.SetActive(true);
  EXPECT_EQ(shown(), "-x-");
  // The buttons lie about x 500 on the screen, so the third is at 500 + 200 = 700 and the first at
  // 300.
  Click({700, 250});
  EXPECT_EQ(shown(), "--x");
  panelSwitch.SetGroup(3);
  EXPECT_EQ(shown(), "--x");

  DestroyNow(&object);
  // The button outlives the switch. A click on it must not reach the destroyed object, and the log
  // holds nothing but the error from SetGroup(3).
  Click({300, 250});
  EXPECT_THAT(world.lines.Texts(LogLevel::Error),
              ElementsAre("PanelSwitch: SetGroup index - out of bounds!"));
}

struct CodeBoxes : UiTest {
  CodeBoxes() {
    for (int i = 0; i < 4; ++i) {
      auto& box = Put<InputField>();
      box.OnValueChanged.Add(&row, &AuthorizationInputFieldHandler::HandleOnValueChangedFields);
      row._lettersInputFieldList.push_back(&box);
      row._thickBordersList.push_back(&Put());
      row._boldBordersList.emplace_back(&Put())->SetEnabled(false);
    }
    row.OnAllLetersInputed.Add(&codes, &Heard<std::string>::Hear);
    // The first box needs the focus, and a frame to take it, before letters are typed.
    row._lettersInputFieldList[0]->Activate();
    world.Frames();
  }
  // Sends the letters one by one, since a longer text typed at once counts as pasted into a single
  // box.
  void TypeEach(const std::string& letters) {
    for (const char letter : letters) Type(std::string(1, letter));
  }
  bool IsIn(std::size_t box) const {
    return InputField::Focused() == row._lettersInputFieldList[box].Get();
  }

  AuthorizationInputFieldHandler& row = world.Add<AuthorizationInputFieldHandler>();
  Heard<std::string>& codes = world.Add<Heard<std::string>>();
};

TEST_F(CodeBoxes, TellTheCodeOnceWhateverIsPasted) {
  // A box keeps the first letter of what it is given: "56" leaves 5 and "90" leaves 9, and the
  // code is told once.
  for (const auto* typed : {"7", "8", "56", "90"}) Type(typed);
  EXPECT_THAT(codes.values, ElementsAre("7859"));
  EXPECT_TRUE(row._boldBordersList[0]->IsEnabled());
}

TEST_F(CodeBoxes, TheLastLettersAreCorrectedByDeletingAndTypingThem) {
  for (const int limit : {0, 1}) {
    for (const auto& box : row._lettersInputFieldList) {
      box->SetText("");
      box->characterLimit = limit;
    }
    row._lettersInputFieldList[0]->Activate();
    world.Frames();
    TypeEach("1234");
    // Two steps back remove the 4 and the 3, so 8 and 9 take their places behind 12. The result
    // must not depend on the character limit.
    Type(Key::Backspace);
    Type(Key::Backspace);
    TypeEach("89");
    EXPECT_EQ(codes.values.back(), "1289") << limit;
  }
}

TEST_F(CodeBoxes, BackspaceLeadsBackAndARefusedCodeCanBeCorrected) {
  TypeEach("12");
  Type(Key::Backspace);
  EXPECT_TRUE(IsIn(1));
  Type(Key::Backspace);
  EXPECT_TRUE(IsIn(0));
  EXPECT_EQ(row._thickBordersList[1]->color, row._notFilledInColor);
  // Empties the first box as well, so that the next four letters fill the row from its beginning.
  Type(Key::Backspace);
  TypeEach("5678");

  row.OnAllLettersError();
  EXPECT_EQ(row._thickBordersList[3]->color, row._errorColor);
  EXPECT_FALSE(row._boldBordersList[3]->IsEnabled());
  row.ResetAllLettersToDefaultColor();
  EXPECT_EQ(row._thickBordersList[3]->color, row._filledInColor);
  // Replacing one letter by code counts like typing it: 5678 becomes 5078, and the full row is
  // told again.
  row._lettersInputFieldList[1]->SetText("");
  row._lettersInputFieldList[1]->SetText("0");
  EXPECT_THAT(codes.values, ElementsAre("5678", "5078"));
}

TEST_F(CodeBoxes, EmptiedByTheirScreenTheyTakeTheNextCode) {
  TypeEach("1234");
  // No box is activated afterwards, so the row itself has to lead the typing back to the first
  // one.
  for (const auto& box : row._lettersInputFieldList) box->SetText("");
  TypeEach("5678");
  EXPECT_THAT(codes.values, ElementsAre("1234", "5678"));
}

}  // namespace
}  // namespace zevrin::ui
