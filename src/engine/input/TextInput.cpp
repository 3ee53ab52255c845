#include "engine/input/TextInput.h"

namespace engine {
namespace {

std::optional<Rect> writingPlace;

}  // namespace

const std::optional<Rect>& TextInput::Place() {
  return writingPlace;
}
void TextInput::Begin(Rect place) {
  writingPlace = place;
  Changed().Raise();
}
void TextInput::End() {
  if (std::exchange(writingPlace, std::nullopt)) Changed().Raise();
}

Notice<>& TextInput::Changed() {
  static auto* notice = new Notice<>("When text input changed");
  return *notice;
}

}  // namespace engine
