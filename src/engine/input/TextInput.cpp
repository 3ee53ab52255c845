/*
 * Keeps one record for the whole program of where text is being written, whether the phone's
 * keyboard was put away and how much is covered. The notices carry no values, so a listener asks
 * for the place itself.
 */
#include "engine/input/TextInput.h"

namespace engine {
namespace {

std::optional<Rect> writingPlace;
bool isKeyboardAway = false;
float covered = 0;

}  // namespace

const std::optional<Rect>& TextInput::Place() {
  return writingPlace;
}
void TextInput::Begin(Rect place) {
  writingPlace = place;
  isKeyboardAway = false;
  Changed().Raise();
}
void TextInput::Move(Rect place) {
  // Nothing moves before a Begin, and an equal place raises no notice.
  if (!writingPlace || *writingPlace == place) return;
  writingPlace = place;
  Moved().Raise();
}
void TextInput::End() {
  // The place is cleared before the notice, and a second End raises none.
  if (std::exchange(writingPlace, std::nullopt)) Changed().Raise();
}

void TextInput::PutKeyboardAway() {
  isKeyboardAway = true;
}
bool TextInput::IsKeyboardWanted() {
  return writingPlace && !isKeyboardAway;
}

void TextInput::Cover(float height) {
  covered = height;
}
float TextInput::Covered() {
  return covered;
}

Notice<>& TextInput::Changed() {
  static auto* notice = new Notice<>("When text input changed");
  return *notice;
}

Notice<>& TextInput::Moved() {
  static auto* notice = new Notice<>("When the place of text input changed");
  return *notice;
}

}  // namespace engine
