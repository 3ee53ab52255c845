/*
 * Keeps the typed code in letters_ and moves the keyboard along the boxes. A change of a box leads
 * to a fresh scan from the left: TakeLetter stores what filled boxes hold, and the first empty one
 * ends the scan in StopAtEmpty; if there is none, the joined code is raised. EachFrameLate covers
 * keys that change no box: a character typed in a full one and Backspace in an empty one. Border
 * colours are state as well, since StopAtEmpty reads from them whether a box was filled before.
 */
#include "ui/AuthorizationInputFieldHandler.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/text/Texts.h"

namespace zevrin::ui {
namespace {

// The code is a secret: lines name boxes, never what is in them.
void Log(const std::string& text) {
  engine::LogInfo("[AuthorizationInputFieldHandler] " + text);
}

void Log(const std::string& text, std::size_t box) {
  Log(text + ", i = " + std::to_string(box));
}

}  // namespace

void AuthorizationInputFieldHandler::HandleOnValueChangedFields() {
  if (_lettersInputFieldList.empty()) return;
  for (std::size_t box = 0; box < _lettersInputFieldList.size(); ++box) {
    if (_lettersInputFieldList[box]->Text().empty()) return StopAtEmpty(box);
    TakeLetter(box);
  }
  // Done before the event: a listener that calls OnAllLettersError at once switches these off, and
  // they must stay off.
  for (const auto& border : _boldBordersList) border->SetEnabled(true);
  OnAllLetersInputed.Raise(engine::Join(letters_, ""));
  Log("all letters successfully field in");
}

void AuthorizationInputFieldHandler::TakeLetter(std::size_t box) {
  engine::InputField& field = *_lettersInputFieldList[box];
  if (engine::LengthInUnits(field.Text()) > 1) {
    field.SetSilently(engine::PartInUnits(field.Text(), 0, 1));  // or the code is told twice
    Log("more then one letter in one field");
  }
  _thickBordersList.at(box)->color = _filledInColor;
  // The scan has just stored the boxes before this one, so letters_ can't be shorter than box, and
  // a new letter belongs at its end.
  if (box >= letters_.size()) {
    letters_.push_back(field.Text());
    Log("current letter successfully field in (_finalCode.Length<=i)", box);
  } else if (std::exchange(letters_[box], field.Text()) != field.Text()) {
    Log("current letter successfully field in "
        "(_finalCode[i].ToString() != _lettersInputFieldList[i].text)",
        box);
  }
}

void AuthorizationInputFieldHandler::StopAtEmpty(std::size_t box) {
  // Read before the loop below repaints it, as the old colour tells typing from deleting.
  const engine::Color border = _thickBordersList.at(box)->color;
  // Letters of full boxes further right go too; the scan adds them again once this box is filled.
  letters_.resize(box);
  // Later ones too: a screen that empties all boxes leaves none that looks just deleted.
  for (std::size_t i = box; i < _lettersInputFieldList.size(); ++i) {
    if (_lettersInputFieldList[i]->Text().empty())
      _thickBordersList.at(i)->color = _notFilledInColor;
  }
  // Neither colour means that the box was empty already, so the person is typing: after "1" in box
  // 0, box 1 gets the keyboard.
  if (!Same(border, _filledInColor) && !Same(border, _errorColor)) {
    _lettersInputFieldList[box]->Activate();
    return Log(
        "current letter do not entered and wasn't entered early "
        "(entering the letter in the current active field)",
        box);
  }
  if (box > 0) {
    _lettersInputFieldList[box - 1]->Activate();
    Log("i-1 = " + std::to_string(box - 1));
  }
  Log("current letter do not entered, but was entered before "
      "(deleting the letter from current active field)",
      box);
}

void AuthorizationInputFieldHandler::HandlePressedBackspaceIfCurrentLetterIsEmpty() {
  for (std::size_t box = 0; box < _lettersInputFieldList.size(); ++box) {
    const auto& field = _lettersInputFieldList[box];
    if (!field->IsActiveAndEnabled() || !field->Text().empty()) continue;
    if (box > 0) _lettersInputFieldList[box - 1]->Activate();
    _thickBordersList.at(box)->color = _notFilledInColor;
    return Log("handle pressed backspace if current letter is empty", box);
  }
}

void AuthorizationInputFieldHandler::EachFrameLate() {
  const auto* keyboard = engine::Input::Current<engine::Keyboard>();
  if (!keyboard) return;
  // Has to run in each frame, before the exit for other keys, since it notes the focused box for
  // the next frame.
  PassLetterOn(*keyboard);
  if (!keyboard->WasPressed(engine::Key::Backspace)) return;
  const auto isEmptyAndFocused = [](const auto& field) {
    return field.Get() == engine::InputField::Focused() && field->Text().empty();
  };
  if (std::ranges::any_of(_lettersInputFieldList, isEmptyAndFocused)) {
    HandlePressedBackspaceIfCurrentLetterIsEmpty();
  }
}

/// Deleting leads back to a box that keeps its letter. What is typed there is meant for the first
/// empty one.
void AuthorizationInputFieldHandler::PassLetterOn(const engine::Keyboard& keyboard) {
  const auto isLetter = [](const auto& stroke) { return !stroke.text.empty(); };
  const auto letter = std::ranges::find_if(keyboard.Strokes(), isLetter);
  // An unchanged text shows that the box did not take the character: with "1" still in box 0 and
  // "7" typed, the first empty box gets the "7".
  if (letter != keyboard.Strokes().end() && full_ && full_->Text() == letterOfFull_) {
    const auto isEmpty = [](const auto& field) { return field->Text().empty(); };
    const auto empty = std::ranges::find_if(_lettersInputFieldList, isEmpty);
    if (empty != _lettersInputFieldList.end()) (*empty)->SetText(letter->text);
  }
  auto* focused = engine::InputField::Focused();
  const bool isOwn = std::ranges::count(_lettersInputFieldList, focused) > 0;
  full_ = isOwn && !focused->Text().empty() ? focused : nullptr;
  if (full_) letterOfFull_ = full_->Text();
}

void AuthorizationInputFieldHandler::OnAllLettersError() {
  for (const auto& border : _thickBordersList) border->color = _errorColor;
  for (const auto& border : _boldBordersList) border->SetEnabled(false);
}

void AuthorizationInputFieldHandler::ResetAllLettersToDefaultColor() {
  const auto showsError = [this](const auto& border) { return Same(border->color, _errorColor); };
  // Otherwise a call with no error shown would paint empty boxes as filled, and StopAtEmpty would
  // take them for just emptied.
  if (std::ranges::none_of(_thickBordersList, showsError)) return;
  for (const auto& border : _thickBordersList) border->color = _filledInColor;
}

}  // namespace zevrin::ui
