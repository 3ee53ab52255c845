/*
 * Turns key strokes and presses into changes of one text, and shows it with selection and caret.
 * The text's places are counted in octets but the label's layout counts characters, so they are
 * converted on the way in and out. EachFrame hands out the strokes; whatever they type or erase
 * ends in Replace, which raises OnValueChanged. EachFrameLate then refreshes the label before it
 * draws the caret on its layout. Who has the keyboard is decided by EventSystem's selection, and
 * OnSelect notes the frame of it, on which the handling of keys and presses relies.
 */
#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <optional>

#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/input/TextInput.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Device.h"
#include "engine/scene/PersonsAct.h"
#include "engine/text/Texts.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScreenPoint.h"

namespace engine {
namespace {

constexpr Color kSelection{0.4f, 0.65f, 1, 0.6f};
constexpr float kCaretWidth = 0.08f;  // of the font size

// In UTF-8 the octets that continue a character have the form 10xxxxxx. Of "é", C3 A9, the first
// gives C0 here and begins one, the second gives 80 and doesn't.
bool BeginsCharacter(char octet) {
  return (octet & 0xC0) != 0x80;
}

std::size_t CharacterBefore(const std::string& text, std::size_t place) {
  while (place > 0 && !BeginsCharacter(text[--place])) {
  }
  return place;
}

// At the last character the loop reads text[size()], which is the closing null of the string. That
// counts as a beginning, so the walk stops at the end and can't pass it.
std::size_t CharacterBehind(const std::string& text, std::size_t place) {
  while (place < text.size() && !BeginsCharacter(text[++place])) {
  }
  return place;
}

// From octets to the index that the layout uses: in "éa" the place 2 is character 1.
std::size_t CountBefore(const std::string& text, std::size_t place) {
  return static_cast<std::size_t>(std::count_if(
      text.begin(), text.begin() + static_cast<std::ptrdiff_t>(place), BeginsCharacter));
}

// The way back from CountBefore. An index behind the last character gives the end of the text.
std::size_t PlaceOf(const std::string& text, std::size_t character) {
  std::size_t place = 0;
  while (character-- > 0) place = CharacterBehind(text, place);
  return place;
}

/// In this frame, which may have been long enough to let go of it again.
bool IsHeld(const Keyboard& keyboard, std::initializer_list<Key> either) {
  return std::ranges::any_of(
      either, [&](Key key) { return keyboard.IsPressed(key) || keyboard.WasReleased(key); });
}

/// A phone's keyboard covers half the screen, and at the start nobody may want it.
bool MayKeyboardCome(const InputField& field) {
  if (!Device::IsPhone()) return true;
  const auto* screen = Input::Current<Touchscreen>();
  return !field.waitsForFinger && screen && screen->Get("primaryTouch/press").LastChange() > 0;
}

/// In whole pixels, since a layout may waver by a rounding error. None of a field that isn't on a
/// canvas.
Rect PlaceOnScreen(const InputField& field) {
  const auto* area = field.Owner().Get<RectTransform>();
  if (!area) return {};
  const auto corners = area->WorldCorners();  // pixels, on an overlay
  const float left = std::round(corners[0].x), bottom = std::round(corners[0].y);
  return {left, bottom, std::round(corners[2].x) - left, std::round(corners[2].y) - bottom};
}

}  // namespace

// A selected field that can't be used now doesn't count, so it gets no keys though EventSystem
// still names it.
InputField* InputField::Focused() {
  const SceneObject* selected = EventSystem::Selected();
  auto* field = selected ? selected->Get<InputField>() : nullptr;
  return field && field->IsInteractable() ? field : nullptr;
}

// Setting the same text again raises nothing, which also ends the circle when a listener sets the
// text it was just told.
void InputField::SetText(const std::string& text) {
  if (text == text_) return;
  SetSilently(text);
  OnValueChanged.Raise(text_);
}

// The selection is dropped, but the caret stays at its octet if the new text has a character
// beginning there. With the caret at 1, "ab" replaced by "é" would leave it inside the character,
// so it goes to the end, 2.
void InputField::SetSilently(const std::string& text) {
  isTypedAtEnd_ = false;
  text_ = given_ = text;
  caret_ = anchor_ = std::min(caret_, text_.size());
  if (caret_ < text_.size() && !BeginsCharacter(text_[caret_])) caret_ = anchor_ = text_.size();
  Refresh();
}

// One dot for each character, not for each octet, so that a character's index in text_ is also
// that of its dot in the layout.
std::string InputField::Shown() const {
  if (content == InputContent::Standard) return text_;
  std::string dots;
  for (std::size_t i = CountBefore(text_, text_.size()); i > 0; --i) dots += "•";
  return dots;
}

void InputField::Refresh() {
  if (placeholder) placeholder->SetEnabled(text_.empty());
  if (!label) return;
  // Typed markup has to appear as it is; if it were interpreted, the glyphs would no longer match
  // the characters of text_.
  label->hasMarkup = false;
  label->wraps = multiline || wraps;
  label->text = Shown();
}

void InputField::WhenEnabled() {
  Refresh();
  if (!isTypedInAtOnce || !interactable || !MayKeyboardCome(*this)) return;
  // A field that got the keyboard in this same frame keeps it; one that has had it for longer
  // loses it to this one.
  const auto* other = Focused();
  if (!other || other->focusedIn_ != Clock::Frame()) Activate();
}

void InputField::TypeOn() {
  Activate();
  // OnSelect may have selected everything, and the next key would then replace it.
  anchor_ = caret_;
}

void InputField::TypeAgain() {
  if (Focused() || !IsActiveAndEnabled()) return;
  Activate();
  // OnSelect has put the caret at the end, so this selects the whole text.
  anchor_ = 0;
}

void InputField::OnSelect() {
  // The key or press that brought the selection may still be among this frame's input. EachFrame
  // skips the frame because of this, and OnPointerDown recognizes the press.
  focusedIn_ = Clock::Frame();
  caret_ = text_.size();
  anchor_ = selectsAllWhenFocused ? 0 : caret_;
  if (IsInteractable()) TextInput::Begin(PlaceOnScreen(*this));
}

void InputField::OnDeselect() {
  TextInput::End();
}

// A pointer that can't be brought into the label's space leaves the caret where it is.
std::size_t InputField::PlaceAt(const PointerEvent& event) const {
  if (!label) return 0;
  const auto point = ToLocalPoint(label->GetRect(), event.position, event.pressCamera.Get());
  return point ? PlaceOf(text_, label->Layout().GlyphAt(*point)) : caret_;
}

void InputField::OnPointerDown(const PointerEvent& event) {
  // This has to come first: if it selects the field, OnSelect sets focusedIn_, which is looked at
  // next.
  Selectable::OnPointerDown(event);
  const bool isNew = focusedIn_ == Clock::Frame();
  // With selectsAllWhenFocused the press that brings the keyboard leaves all selected, and a later
  // one sets the caret.
  if (!isNew || !selectsAllWhenFocused) caret_ = anchor_ = PlaceAt(event);
  // He may have put the phone's keyboard away.
  if (!isNew && Focused() == this) TextInput::Begin(PlaceOnScreen(*this));
}

void InputField::OnDrag(const PointerEvent& event) {
  // The anchor stays where the press has put it, so what lies between is selected.
  caret_ = PlaceAt(event);
}

void InputField::EachFrame() {
  const auto* keyboard = Input::Current<Keyboard>();
  if (Focused() != this || !keyboard || focusedIn_ == Clock::Frame()) return;
  const bool control = IsHeld(*keyboard, {Key::LeftCtrl, Key::RightCtrl});
  InputField* field = this;
  // The loop runs over a vector of its own, so a listener can't disturb it. A stroke may move the
  // keyboard: of "a", Tab, "b" in one frame, "a" goes to this field and "b" to the next. That one
  // doesn't take them again in its own EachFrame, since its focusedIn_ is this frame.
  for (const auto& [key, typed, isRepeated] : std::vector(keyboard->Strokes())) {
    // A listener may have taken the keyboard away; the remaining strokes were not meant for
    // whoever has it now.
    if (Focused() != field) return;
    std::optional<PersonsAct> act;  // unless the scene has chosen the field
    if (EventSystem::IsSelectedByPress()) act.emplace();
    // Text goes before control, so a stroke that yields a character types it even while control is
    // held.
    if (!typed.empty()) {
      field->Type(typed);
    } else if (control) {
      field->PressWithControl(key);
    } else if (key == Key::Tab) {
      field->PassKeyboardOn(IsHeld(*keyboard, {Key::LeftShift, Key::RightShift}));
      if (!(field = Focused())) return;
    } else {
      field->Press(key, isRepeated);
    }
  }
}

// Needs a keyboard to be there, which EachFrame has made sure of.
void InputField::Press(Key key, bool isRepeated) {
  const auto* keyboard = Input::Current<Keyboard>();
  const bool selects = IsHeld(*keyboard, {Key::LeftShift, Key::RightShift});
  switch (key) {
    case Key::Backspace:
      return EraseTo(LetterBefore(caret_));
    case Key::Delete:
      return EraseTo(LetterBehind(caret_));
    case Key::LeftArrow:
      return MoveCaret(LetterBeside(false), selects);
    case Key::RightArrow:
      return MoveCaret(LetterBeside(true), selects);
    case Key::UpArrow:
      return MoveCaret(PlaceInLine(-1), selects);
    case Key::DownArrow:
      return MoveCaret(PlaceInLine(1), selects);
    case Key::Home:
      return MoveCaret(0, selects);
    case Key::End:
      return MoveCaret(text_.size(), selects);
    case Key::Escape:
      // The text stays as typed, and OnSubmit isn't raised.
      return EventSystem::Select(nullptr);
    case Key::Enter:
    case Key::NumpadEnter:
      if (multiline) return Replace("\n");
      if (isRepeated) return;  // by holding it he may have opened the field
      // Before OnSubmit, because a listener that refuses the text calls TypeAgain, which does
      // nothing while a field has the keyboard.
      EventSystem::Select(nullptr);
      return OnSubmit.Raise(text_);
    default:
      return;
  }
}

// Goes round in the order in which the canvas lists its fields. Of A, B and C, Tab leads from C to
// A; with the list reversed to C, B, A it leads from A to C. Fields that can't be used are left
// out first, and a single field passes the keyboard to itself.
void InputField::PassKeyboardOn(bool toTheOneBefore) {
  const auto* canvas = Owner().GetUpwards<Canvas>();
  if (!canvas) return;
  auto fields = canvas->Owner().GetAllDownwards<InputField>();
  std::erase_if(fields, [](const InputField* field) { return !field->IsInteractable(); });
  if (toTheOneBefore) std::ranges::reverse(fields);
  const auto self = std::ranges::find(fields, this);
  if (self == fields.end()) return;
  (self + 1 == fields.end() ? fields.front() : self[1])->Activate();
}

void InputField::PressWithControl(Key key) {
  if (key == Key::A) {
    anchor_ = 0;
    caret_ = text_.size();
  } else if (key == Key::V) {
    // Through Type, so that line breaks and the limit are treated as with typed text.
    Type(Clipboard::Get());
  } else if ((key == Key::C || key == Key::X) && content != InputContent::Password) {
    // With nothing selected the clipboard keeps what it has.
    if (caret_ == anchor_) return;
    Clipboard::Set(Selected());
    if (key == Key::X) Replace("");
  }
}

void InputField::TypeAtEnd(std::string_view typed) {
  caret_ = anchor_ = text_.size();
  // Makes ShowCaret draw the caret although the field may not have the keyboard. It is set before
  // the change, so that a listener that sets another text can end it.
  isTypedAtEnd_ = true;
  Type(typed);
}

void InputField::EraseAtEnd() {
  caret_ = anchor_ = text_.size();
  isTypedAtEnd_ = true;
  EraseTo(CharacterBefore(text_, caret_));
}

// What is selected will be replaced and doesn't count towards the limit. With a limit of 10, 8
// units there and 3 of them selected, 5 are kept and 5 may come. If nothing is left to insert, the
// selection stays untouched.
void InputField::Type(std::string_view typed) {
  std::string text = engine::Replace(typed, "\r", "");
  if (!multiline) text = engine::Replace(text, "\n", " ");
  if (characterLimit > 0) {
    const std::size_t kept = LengthInUnits(text_) - LengthInUnits(Selected());
    const auto limit = static_cast<std::size_t>(characterLimit);
    // The comparison keeps the unsigned difference from wrapping round when code has set a text
    // beyond the limit.
    text = PartInUnits(text, 0, limit > kept ? limit - kept : 0);
  }
  if (!text.empty()) Replace(text);
}

void InputField::Replace(std::string_view with) {
  // Nothing of the given text remains then. This also holds for typing into an empty field.
  if (First() == 0 && End() == text_.size()) given_.clear();
  std::string text = text_;
  text.replace(First(), End() - First(), with);
  // In "abcd" with "bc" selected, "X" gives "aXd" and the caret goes to 1 + 1 = 2. It moves even
  // if the text stays equal, as when the same letter is typed over itself.
  caret_ = anchor_ = First() + with.size();
  if (text == text_) return;
  text_ = std::move(text);
  Refresh();
  // Comes last, as a listener may set another text and must find this one complete.
  OnValueChanged.Raise(text_);
}

// At either end of the text the place can equal the caret; Replace then finds no change and raises
// nothing.
void InputField::EraseTo(std::size_t place) {
  if (caret_ == anchor_) anchor_ = place;
  Replace("");
}

void InputField::MoveCaret(std::size_t to, bool selects) {
  caret_ = to;
  if (!selects) anchor_ = to;
}

// Behind the last glyph the answer is yes, so that walks over the text end there.
bool InputField::BeginsLetter(std::size_t character) const {
  if (!label) return true;
  const auto& glyphs = label->Layout().glyphs;
  return character >= glyphs.size() || !glyphs[character].continuesLetter;
}

// The index goes down in step with the octets, so both always mean the same character. Characters
// that continue a letter are passed over until the one that begins it.
std::size_t InputField::LetterBefore(std::size_t place) const {
  std::size_t character = CountBefore(text_, place);
  while (place > 0) {
    place = CharacterBefore(text_, place);
    if (BeginsLetter(--character)) break;
  }
  return place;
}

std::size_t InputField::LetterBehind(std::size_t place) const {
  std::size_t character = CountBefore(text_, place);
  while (place < text_.size()) {
    place = CharacterBehind(text_, place);
    if (BeginsLetter(++character)) break;
  }
  return place;
}

// Where the line reads from right to left, the place on the right is the earlier one in the text,
// so the two directions are swapped.
std::size_t InputField::LetterBeside(bool isOnTheRight) const {
  const bool isRightToLeft = label && label->Layout().IsRightToLeftAt(CountBefore(text_, caret_));
  return isOnTheRight != isRightToLeft ? LetterBehind(caret_) : LetterBefore(caret_);
}

// Looks for the glyph one caret height above or below the caret's middle. The layout's y grows
// upwards, hence the minus: below = 1 goes down.
std::size_t InputField::PlaceInLine(int below) const {
  if (!label || !multiline) return caret_;
  const Rect caret = label->Layout().CaretAt(CountBefore(text_, caret_));
  const Vector2 point = caret.Center() - Vector2{0, caret.height * static_cast<float>(below)};
  return PlaceOf(text_, label->Layout().GlyphAt(point));
}

void InputField::EachFrameLate() {
  Selectable::EachFrameLate();
  Refresh();
  if (label) ShowCaret();
  // A screen that has just opened is laid out only now, and one can be scrolled.
  if (Focused() != this) return;
  // A field that became usable only after its selection got no Begin from OnSelect; without a
  // place for the input it is begun here.
  TextInput::Place() ? TextInput::Move(PlaceOnScreen(*this))
                     : TextInput::Begin(PlaceOnScreen(*this));
}

void InputField::WhenDisabled() {
  // Asks for the selection and not for Focused(), which would pass over a selected field that
  // can't be used.
  if (EventSystem::Selected() == &Owner()) {
    EventSystem::Select(nullptr);
    TextInput::End();  // nobody tells it any more
  }
  Selectable::WhenDisabled();
}

// Needs a label. A text too long for it is scrolled by moving the label itself, reckoned anew from
// the resting place each time, so shifts don't add up. The resting place is taken once; a later
// move of the label by others is undone here.
void InputField::ShowCaret() {
  label->highlights.clear();
  auto& rect = label->GetRect();
  if (!restingPlace_) restingPlace_ = rect.AnchoredPosition();
  Vector2 place = *restingPlace_;
  if (Focused() == this || isTypedAtEnd_) {
    const TextLayout& layout = label->Layout();
    const std::size_t first = CountBefore(text_, First()), end = CountBefore(text_, End());
    for (const auto& line : layout.lines) {
      // The part of the selection within this line: of characters 3 to 8 and a line from 5 to 10
      // it marks 5, 6 and 7. Each glyph gets its own area, since neighbours in the text needn't be
      // neighbours on the line when directions mix.
      for (std::size_t i = std::max(first, line.first); i < std::min(end, line.end); ++i) {
        const auto& glyph = layout.glyphs[i];
        label->highlights.push_back(
            {{glyph.pen.x, line.bottom, glyph.advance, line.top - line.bottom}, kSelection});
      }
    }
    Rect caret = layout.CaretAt(CountBefore(text_, caret_));
    caret.width = label->fontSize * kCaretWidth;
    label->highlights.push_back({caret, {}});
    const Rect room = rect.LocalRect();
    // With room from 0 to 100, a caret ending at 130 moves the label 30 to the left, and one
    // beginning at -5 moves it 5 to the right.
    place.x -= std::max(0.0f, caret.Max().x - room.Max().x) + std::min(0.0f, caret.x - room.x);
  }
  if (rect.AnchoredPosition() != place) rect.SetAnchoredPosition(place);
}

}  // namespace engine
