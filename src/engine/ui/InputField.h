#pragma once
#include "engine/input/Key.h"
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"

namespace engine {

enum class InputContent { Standard, Password };
BOOST_DESCRIBE_ENUM(InputContent, Standard, Password)

/// A text that a person types. It has the keyboard while it is selected; Tab gives that to the
/// next.
class InputField : public Selectable, public DragHandler {
 public:
  /// Raised at once, also by code that sets another text, and within a listener that does so.
  Event<std::string> OnValueChanged;
  /// Enter was pressed. It has no longer the keyboard then.
  Event<std::string> OnSubmit;

  Ref<Label> label;          // shows the text
  Ref<Graphic> placeholder;  // seen while there is none
  InputContent content = InputContent::Standard;
  bool multiline = false;  // Enter makes a new line
  bool wraps = false;      // a long text goes on in the next line all the same
  int characterLimit = 0;  // none
  bool selectsAllWhenFocused = false;
  /// It takes the keyboard as soon as it appears. Of several that appear together the first does.
  bool isTypedInAtOnce = false;
  /// But not on a phone, whose keyboard would cover what else its screen is for.
  bool waitsForFinger = false;

  const std::string& Text() const { return text_; }
  void SetText(const std::string& text);
  void SetSilently(const std::string& text);
  /// The text that code has set and he has changed since; all of it is his once he has taken out
  /// what stood there. Then this is empty.
  const std::string& Given() const { return given_; }

  /// Gives it the keyboard.
  void Activate() { Select(); }
  /// The same, to go on behind all that is there.
  void TypeOn();
  /// The text was refused: he gets the keyboard back with all of it selected, unless he is typing
  /// by now.
  void TypeAgain();
  // As if he had pressed keys behind all that is there.
  void TypeAtEnd(std::string_view typed);
  void EraseAtEnd();  // a character
  /// The one that has it; none if there is none.
  static InputField* Focused();

  /// Brings the label up to date now instead of before the next frame is drawn.
  void Refresh();

  void OnSelect() override;
  void OnDeselect() override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  void Press(Key key, bool isRepeated);
  void PressWithControl(Key key);
  /// To the next field on its canvas, and from the last one to the first.
  void PassKeyboardOn(bool toTheOneBefore);
  void Type(std::string_view typed);
  /// Puts something in the place of what is selected.
  void Replace(std::string_view with);
  void MoveCaret(std::size_t to, bool selects);
  // What people take for a letter may be of several characters. The caret never stands within it.
  bool BeginsLetter(std::size_t character) const;
  std::size_t LetterBefore(std::size_t place) const;
  std::size_t LetterBehind(std::size_t place) const;
  /// The next place on the left or on the right, whichever way the line is read.
  std::size_t LetterBeside(bool isOnTheRight) const;
  std::size_t PlaceInLine(int below) const;
  /// Selects from the caret to there, unless something is selected already, and takes it out.
  void EraseTo(std::size_t place);
  std::size_t First() const { return std::min(caret_, anchor_); }
  std::size_t End() const { return std::max(caret_, anchor_); }
  std::string Selected() const { return text_.substr(First(), End() - First()); }

  std::string Shown() const;
  std::size_t PlaceAt(const PointerEvent& event) const;
  void ShowCaret();

  std::string text_, given_;
  // Between characters, in octets. What lies between the two is selected.
  std::size_t caret_ = 0, anchor_ = 0;
  bool isTypedAtEnd_ = false;            // by who has pressed a key on the screen instead
  std::int64_t focusedIn_ = 0;           // the frame whose keys aren't meant for it yet
  std::optional<Vector2> restingPlace_;  // of the label, while a long text moves it
};
BOOST_DESCRIBE_STRUCT(InputField, (Selectable),
                      (OnValueChanged, OnSubmit, label, placeholder, content, multiline, wraps,
                       characterLimit, selectsAllWhenFocused, isTypedInAtOnce, waitsForFinger,
                       Activate, TypeAgain, Refresh))

}  // namespace engine
