/*
 * Types into a text field from keys in the world. The handler watches the selected field and hands
 * it to the keyboard as its target. The keys, made once from rows of characters, send whatever
 * their labels say at the time, so changing case or signs only rewrites labels. The keyboard
 * closes itself as soon as its target is gone or inactive.
 */
#include "player/input/InWorldKeyboard.h"

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/TextInput.h"
#include "engine/platform/Clipboard.h"
#include "engine/scene/SceneFile.h"
#include "engine/text/Texts.h"
#include "engine/ui/Button.h"
#include "engine/ui/EventSystem.h"

namespace zevrin::player::input {

using namespace engine;

void InWorldKeyboard::Type(const std::string& characters) {
  if (!target) return;
  target->TypeAtEnd(characters);
  // Checked again, as the target may have gone while it took the text.
  if (target) OnTextUpdated.Raise(target->Text());
}

void InWorldKeyboard::Paste() {
  Type(Clipboard::Get());
}

void InWorldKeyboard::Backspace() {
  if (!target || target->Text().empty()) return;
  target->EraseAtEnd();
  if (target) OnTextUpdated.Raise(target->Text());
}

void InWorldKeyboard::Enter() {
  Close();
  // Deselected before submitting, or the handler would find the field still selected and open the
  // keyboard again.
  EventSystem::Select(nullptr);
  if (target) target->OnSubmit.Raise(target->Text());
}

void InWorldKeyboard::EachFrame() {
  if (!target || !target->IsActiveAndEnabled()) Close();
}

void InWorldKeyboard::EachFrameLate() {
  if (keys) TextInput::Cover(keys->WorldCorners()[1].y);
}

void InWorldKeyboard::WhenDisabled() {
  // EachFrameLate() no longer runs once this is hidden, so the covered height has to be cleared
  // here.
  TextInput::Cover(0);
}

void KeyboardKeys::WhenCreated() {
  for (const std::string& line : characters) {
    Transform& place = Copy(*row, &GetTransform()).GetTransform();
    for (const char character : line) {
      SceneObject& made = Copy(*key, &place);
      made.name = std::string(1, character);
      // Kept row by row, in the order in which Show() counts.
      caps_.push_back(made.GetDownwards<Label>());
      caps_.back()->text = made.name;
      auto& typing = made.Add<KeyboardKey>();
      typing.keyboard = keyboard;
      made.Need<Button>().OnClick.Add(&typing, &KeyboardKey::Press);
    }
  }
}

// From signs this leads to small letters, not to capitals.
void KeyboardKeys::Shift() {
  Show(face_ == Face::Small ? Face::Large : Face::Small);
}

void KeyboardKeys::SwitchSigns() {
  Show(face_ == Face::Signs ? Face::Small : Face::Signs);
}

void KeyboardKeys::Show(Face face) {
  face_ = face;
  // Joined without gaps, so an index matches its key: with rows "qwe" and "asd", 3 is "a".
  const std::string all = Join(face == Face::Signs ? signs : characters, "");
  // With fewer signs than keys, the remaining keys keep their labels.
  for (std::size_t i = 0; i < std::min(all.size(), caps_.size()); ++i) {
    const std::string character(1, all[i]);
    caps_[i]->text = face == Face::Large ? ToUpper(character) : character;
  }
}

void KeyboardKey::Press() {
  if (keyboard) keyboard->Type(Ref(Owner().GetDownwards<Label>())->text);
}

void InWorldKeyboardInputHandler::WhenEnabled() {
  for (const SceneObject* root : Owner().GetScene().Roots()) {
    // Looks among inactive objects too, since a closed keyboard is one.
    if (!keyboard) keyboard = root->GetDownwards<InWorldKeyboard>(Seen::All);
  }
  if (keyboard) return;
  LogWarning("[InWorldKeyboardInputHandler] No keyboard was found in the scene", this);
  SetEnabled(false);
}

void InWorldKeyboardInputHandler::EachFrame() {
  const SceneObject* selected = EventSystem::Selected();
  if (!keyboard || !selected || !Input::Current("XRHMD")) return;
  auto* field = selected->Get<InputField>();
  if (!field || !field->IsInteractable()) return;
  if (!keyboard->IsShown())
    LogInfo("[InWorldKeyboardInputHandler] A text field was detected", this);
  field->selectsAllWhenFocused = false;
  // Set before presenting, because a keyboard without a target closes in its next frame.
  keyboard->target = field;
  keyboard->Present();
}

}  // namespace zevrin::player::input
