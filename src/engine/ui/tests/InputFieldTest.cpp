/*
 * Checks text fields: typing, moving the caret, selecting, the clipboard, and which field has the
 * keyboard. The fixture builds one field in the middle of the screen with a label and a
 * placeholder, and records each change it tells of. Keys go through a simulated keyboard, and
 * frames are run between steps where it matters whether things happen together or one after
 * another. Activate() and clicks give a field the keyboard; Enter or a click elsewhere takes it
 * away.
 */
#include "engine/ui/InputField.h"

#include "engine/platform/Clipboard.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

struct InputFieldTest : UiTest {
  InputFieldTest() {
    field.label = &Put<Label>({0, 0}, {300, 20}, &field.GetTransform());
    field.placeholder = &Put({0, 0}, {300, 20}, &field.GetTransform());
    // It covers the field, so it would otherwise be what a click meets.
    field.placeholder->takesPointer = false;
    field.OnValueChanged.Add(&changes, &Heard<std::string>::Hear);
  }

  // Leaves the key down and runs no frame, so that several presses can fall into one.
  void Hold(Key key) { devices.keyboard.Press(key); }

  InputField& field = Put<InputField>({0, 0}, {300, 20});
  Heard<std::string>& changes = world.Add<Heard<std::string>>();
};

TEST_F(InputFieldTest, TakesWhatIsTypedWhileItIsSelected) {
  Type("lost");
  Click({500, 250});
  // Backspace leaves "Grüß". Home and two steps right put the caret behind "Gr", Delete takes the
  // ü and the u goes in its place. The five letters typed at once are told as one change.
  Type("Grüße");
  Type(Key::Backspace);
  Type(Key::Home);
  Type(Key::RightArrow);
  Type(Key::RightArrow);
  Type(Key::Delete);
  Type("u");
  EXPECT_EQ(field.Text(), "Gruß");
  EXPECT_EQ(field.label->text, "Gruß");
  EXPECT_FALSE(field.placeholder->IsEnabled());
  EXPECT_THAT(changes.values, ElementsAre("Grüße", "Grüß", "Grß", "Gruß"));
  Click({10, 10});
  Type("lost");
  EXPECT_EQ(field.Text(), "Gruß");
}

TEST_F(InputFieldTest, EnterHandsTheTextOverAndEndsTheTyping) {
  auto& sent = world.Add<Heard<std::string>>();
  field.OnSubmit.Add(&sent, &Heard<std::string>::Hear);
  field.Activate();
  Type("one");
  Type(Key::Enter);
  EXPECT_THAT(sent.values, ElementsAre("one"));
  EXPECT_EQ(InputField::Focused(), nullptr);

  // With several lines Enter writes a line break and hands nothing over, so the count of sent
  // texts stays 1.
  field.multiline = true;
  field.Activate();
  world.Frames();
  Type(Key::Enter);
  Type("two");
  EXPECT_EQ(field.Text(), "one\ntwo");
  EXPECT_EQ(sent.values.size(), 1u);
  // The caret goes from behind "two" to the same column above, which is behind "one".
  Type(Key::UpArrow);
  Type("!");
  EXPECT_EQ(field.Text(), "one!\ntwo");
}

TEST_F(InputFieldTest, TheEnterThatHasOpenedItDoesNotEndTheTypingWhileItIsHeld) {
  Hold(Key::Enter);
  world.Frames();
  field.Activate();
  world.Frames();
  // The repeats of a key held since before the field was opened must not count as a new Enter.
  devices.keyboard.Repeat(Key::Enter);
  world.Frames();
  EXPECT_EQ(InputField::Focused(), &field);
  devices.keyboard.Release(Key::Enter);
  world.Frames();
  // Both keys arrive in one frame, and the Enter has to be noticed behind the Backspace.
  for (const Key key : {Key::Backspace, Key::Enter}) devices.keyboard.Press(key);  // he is fast
  world.Frames();
  EXPECT_FALSE(InputField::Focused());
}

TEST_F(InputFieldTest, TheCaretFollowsTheDirectionOfTheText) {
  field.Activate();
  world.Frames();
  Type("אבג");
  // The caret is the last of the label's highlights, behind those of selected characters.
  const auto caret = [this] { return field.label->highlights.back().area.x; };
  const float behind = caret();
  // Hebrew runs to the left, so a step to the right goes back in the text and the next letter
  // lands before the last one.
  Type(Key::RightArrow);
  EXPECT_GT(caret(), behind);
  Type("ד");
  EXPECT_EQ(field.Text(), "אבדג");
  Type(Key::Home);
  EXPECT_GT(caret(), behind);
  // Home is at the right edge here. A step left passes the first letter, which Backspace then
  // erases.
  Type(Key::LeftArrow);
  Type(Key::Backspace);
  EXPECT_EQ(field.Text(), "בדג");
  Click({351, 250});  // left of the text
  Type("!");
  EXPECT_EQ(field.Text(), "בדג!");
  Type(" ");
  EXPECT_LT(field.label->GetRect().LocalRect().x, field.label->Layout().glyphs[0].pen.x);
  EXPECT_GT(field.label->GetRect().AnchoredPosition().x, 0) << "the caret stays in sight";

  field.SetText("ab אב");
  // The line begins with Latin letters, so its right edge is the end of the text, although the
  // first Hebrew letter is seen there. What is typed is appended.
  Click({640, 250});  // right of the text, where its Hebrew begins
  Type("ג");
  EXPECT_EQ(field.Text(), "ab אבג");
}

TEST_F(InputFieldTest, WhatPeopleTakeForALetterIsPassedAndErasedAsAWhole) {
  // Three emoji joined by U+200D into one picture. The other two are a consonant cluster with its
  // vowel sign and an e with a separate accent.
  const std::string family = "👨\u200D👩\u200D👧";
  for (const std::string& letter : {family, std::string("क्षि"), std::string("e\u0301")}) {
    field.SetText("a" + letter + "b");
    field.Activate();
    world.Frames();
    Type(Key::End);
    // One step passes the b and one Backspace erases the whole letter, however many code points it
    // has.
    Type(Key::LeftArrow);
    Type(Key::Backspace);
    EXPECT_EQ(field.Text(), "ab");
    field.SetText(letter + "b");
    Type(Key::Home);
    Type(Key::RightArrow);
    Type("-");
    EXPECT_EQ(field.Text(), letter + "-b");
    Type(Key::Home);
    Type(Key::Delete);
    EXPECT_EQ(field.Text(), "-b");
  }
}

TEST_F(InputFieldTest, OneThatAppearsTakesTheKeyboardAndARefusedTextGetsItBack) {
  auto& sheet = Put().Owner();
  sheet.SetActive(false);
  auto& readOnly = Put<InputField>({0, 100}, {300, 20}, &sheet.GetTransform());
  readOnly.isTypedInAtOnce = true;
  // It asks for the keyboard like the two below, but can't be typed in, so it has to be passed
  // over.
  readOnly.interactable = false;
  std::vector<InputField*> fields;
  for (int i = 0; i < 2; ++i) {
    fields.push_back(&Put<InputField>({0, 50}, {300, 20}, &sheet.GetTransform()));
    fields.back()->isTypedInAtOnce = true;
  }
  field.Activate();
  world.Frames();
  // Switching the sheet on takes the keyboard from the field outside. Of the two that want it, the
  // first gets it.
  sheet.SetActive(true);
  EXPECT_EQ(InputField::Focused(), fields[0]);
  world.Frames();
  Type("wrong");
  Type(Key::Enter);
  EXPECT_EQ(InputField::Focused(), nullptr);

  fields[0]->TypeAgain();
  world.Frames();
  Type("right");
  EXPECT_EQ(fields[0]->Text(), "right");
  // Asking again gives the keyboard back when no field has it, but doesn't take it from one in
  // use.
  fields[1]->TypeAgain();
  EXPECT_EQ(InputField::Focused(), fields[0]) << "he is typing there by now";
  Click({500, 350});
  EXPECT_EQ(InputField::Focused(), nullptr) << "it only shows something";
}

TEST_F(InputFieldTest, ASpacesFieldGetsTheKeysOfOneOfTheProgramOnlyByAClick) {
  auto& theirs = Put<InputField>({0, 100}, {300, 20});
  Foreign::Mark(theirs.Owner());
  field.Activate();
  {
    // Both objects last to the end of the block. Even during a key press, code acting as a
    // stranger can neither take the keyboard nor take it away from the field.
    const PersonsAct key;  // he types
    const Acting space(Actor::Stranger);
    theirs.Activate();
    EventSystem::Select(nullptr);
  }
  EXPECT_EQ(InputField::Focused(), &field);
  Click({500, 350});
  EXPECT_EQ(InputField::Focused(), &theirs);
}

TEST_F(InputFieldTest, WhatHeTypesWhereHeHasClickedIsAnActOfHis) {
  struct Witness : Component {
    bool isAct = false;
    void Note() { isAct = PersonsAct::IsClick(); }
  };
  auto& witness = world.Add<Witness>();
  field.OnValueChanged.Add(&witness, &Witness::Note);
  field.Activate();
  Type("a");
  EXPECT_FALSE(witness.isAct) << "the scene has chosen the field";
  Click({500, 250});
  Type("b");
  EXPECT_TRUE(witness.isAct);
}

TEST_F(InputFieldTest, TabLeadsToTheNextAndWithShiftToTheOneBefore) {
  auto& readOnly = Put<InputField>({0, 50}, {300, 20});
  readOnly.interactable = false;
  auto& last = Put<InputField>({0, 100}, {300, 20});
  field.Activate();
  world.Frames();
  Type("tea");
  // Tab and the letters fall into one frame, so they must be handled in order: what follows the
  // Tab belongs to the next field. The one that can't be typed in is left out.
  Hold(Key::Tab);
  devices.keyboard.Release(Key::Tab);
  Type("sesame");  // in the same frame
  EXPECT_EQ(field.Text() + ' ' + last.Text(), "tea sesame");
  // From the last field it goes on at the first, and with shift from the first to the last.
  Type(Key::Tab);
  EXPECT_EQ(InputField::Focused(), &field);
  Hold(Key::LeftShift);
  Type(Key::Tab);
  EXPECT_EQ(InputField::Focused(), &last);
}

// Shortens a text from within the event that tells of it.
struct Cutter : Component {
  InputField* field = nullptr;
  std::string counter;
  void Cut(std::string text) {
    // Written before SetText, which raises the event again from within. For 45 characters this is
    // first "45/42", then the inner call makes it "42/42"; written afterwards, the outer call
    // would spoil it.
    counter = std::to_string(text.size()) + "/42";
    if (text.size() > 42) field->SetText(text.substr(0, 42));
  }
};

TEST_F(InputFieldTest, AListenerMayWriteTheTextBackAndIsToldAtOnce) {
  auto& cutter = world.Add<Cutter>();
  cutter.field = &field;
  field.OnValueChanged.Add(&cutter, &Cutter::Cut);
  field.Activate();
  world.Frames();
  Type(std::string(45, 'x'));
  EXPECT_EQ(field.Text().size(), 42u);
  EXPECT_EQ(cutter.counter, "42/42");
  field.SetText(std::string(44, 'y'));
  EXPECT_EQ(cutter.counter, "42/42");
  const std::size_t told = changes.values.size();
  // Neither setting the same text again nor setting one silently is told.
  field.SetText(field.Text());
  field.SetSilently("");
  EXPECT_EQ(changes.values.size(), told);
}

TEST_F(InputFieldTest, APasswordIsSeenAsDotsAndNotCopied) {
  field.content = InputContent::Password;
  field.SetText("añb");
  EXPECT_EQ(field.label->text, "•••");
  Clipboard::Set("old");
  field.Activate();
  world.Frames();
  Hold(Key::LeftCtrl);
  // Swaps the labels of A and Q, so the shortcut has to go by what is printed on the key.
  // Everything is then selected, and still is when X cuts it.
  Input::Current<Keyboard>()->SetLabels({{Key::A, Key::Q}, {Key::Q, Key::A}});
  Type(Key::Q);  // a French keyboard has its A there
  Type(Key::C);
  EXPECT_EQ(Clipboard::Get(), "old");
  field.content = InputContent::Standard;
  Type(Key::X);
  EXPECT_EQ(Clipboard::Get(), "añb");
  EXPECT_EQ(field.Text(), "");
  field.characterLimit = 5;
  // Pasting twice would make six characters; the limit of 5 drops the last. It counts characters,
  // not bytes, as each ñ takes two.
  Type(Key::V);
  Type(Key::V);
  EXPECT_EQ(field.Text(), "añbañ");
  field.SetText("");
  devices.keyboard.Release(Key::LeftCtrl);
  world.Frames();
  // Control is up again by the end of the frame, so V must be judged by what was held when it was
  // pressed.
  Hold(Key::LeftCtrl);
  Hold(Key::V);
  devices.keyboard.Release(Key::LeftCtrl);
  world.Frames();
  EXPECT_EQ(field.Text(), "añb") << "all within one frame";
}

TEST_F(InputFieldTest, WhoeverPressesKeysOnTheScreenSeesWhatHeWritesLast) {
  // Writes without taking the keyboard, yet the label moves left to show the end.
  field.TypeAtEnd(std::string(200, 'a'));
  world.Frames(2);
  EXPECT_EQ(InputField::Focused(), nullptr);
  EXPECT_LT(field.label->GetRect().AnchoredPosition().x, -500);
  field.SetText("");
  world.Frames(2);
  EXPECT_EQ(field.label->GetRect().AnchoredPosition().x, 0);
}

TEST_F(InputFieldTest, TheMouseSetsTheCaretAndSelects) {
  field.SetText("abcdef");
  const auto placeOf = [&](std::size_t glyph) {
    // The layout counts from the label's middle, which is at pixel 500. One pixel further right is
    // clearly within the character.
    const Rect caret = field.label->Layout().CaretAt(glyph);
    return Vector2{500 + caret.x + 1, 250};
  };
  Press(placeOf(1));
  DragTo(placeOf(5));
  Release();
  EXPECT_EQ(field.label->highlights.size(), 5u) << "four characters and the caret";
  Type("-");
  EXPECT_EQ(field.Text(), "a-f");

  // Neither byte is a valid character: the first can't occur in UTF-8 and the last lacks what
  // should follow it. A frame has to cope with both.
  field.SetText("\xff no UTF-8 \xc3");
  world.Frames();
  field.SetText(std::string(100, 'm'));
  Type(Key::End);
  EXPECT_LT(field.label->GetRect().AnchoredPosition().x, -500) << "its end is in sight";
  // Leaving the field shows the beginning of the text again.
  Click({10, 10});
  EXPECT_EQ(field.label->GetRect().AnchoredPosition().x, 0);
}

}  // namespace
}  // namespace engine
