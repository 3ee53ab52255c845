/*
 * Switches one account text between looking, editing and waiting, and decides when it may be
 * saved. A subclass supplies the value through ShowValue() and does the saving; editing starts
 * from the text on the label, and each change of the field is filtered, counted and checked
 * against the least length. Every enabling starts afresh, with no value shown and saving off.
 */
#include "session/account/BaseEditProfileUI.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "ui/AppUIHelper.h"

namespace zevrin::session::account {

namespace {

int LengthOf(const std::string& text) {
  return static_cast<int>(engine::LengthInUnits(text));
}

std::string WithoutBlanks(const std::string& text) {
  auto units = engine::ToUtf16(text);
  std::erase_if(units, engine::IsWhiteSpace);
  return engine::ToUtf8(units);
}

}  // namespace

void BaseEditProfileUI::WhenCreated() {
  saveButton->interactable = false;
  editButton->OnClick.Add(this, &BaseEditProfileUI::Edit);
  cancelButton->OnClick.Add(this, &BaseEditProfileUI::View);
  saveButton->OnClick.Add(this, &BaseEditProfileUI::SaveButtonListener);
}

void BaseEditProfileUI::WhenEnabled() {
  ShowValue("");
  // Has to follow ShowValue(), which switches the label on. Otherwise "None" would be seen before
  // the backend has answered.
  viewText->SetEnabled(false);  // until it is known
  if (emptyNote) emptyNote->SetActive(false);
  inputField->SetText("");
  saveButton->interactable = false;
  View();
  inputField->OnValueChanged.Add(this, &BaseEditProfileUI::OnInputFieldChanged);
}

void BaseEditProfileUI::WhenDisabled() {
  if (inputField) inputField->OnValueChanged.Remove(this, &BaseEditProfileUI::OnInputFieldChanged);
}

// With an emptyNote, the label's whole object gives way to the note when the value is empty.
// Without one, the label itself says "None".
void BaseEditProfileUI::ShowValue(const std::string& value) {
  viewText->text = value.empty() ? emptyText : value;
  viewText->SetEnabled(true);
  if (!emptyNote) return;
  emptyNote->SetActive(value.empty());
  viewText->Owner().SetActive(!value.empty());
}

void BaseEditProfileUI::SetView(ViewEditUIState state) {
  viewGroup->SetActive(state == ViewEditUIState::View);
  // The placeholder isn't offered for editing; the field then keeps what it had. Since the label
  // still has the old value after a cancel, the next edit drops the abandoned text.
  if (state == ViewEditUIState::Edit && viewText->text != emptyText) {
    inputField->SetText(viewText->text);
  }
  editGroup->SetActive(state == ViewEditUIState::Edit);
  if (waitGroup) waitGroup->SetActive(state == ViewEditUIState::Wait);
  ui::AppUIHelper::RefreshContentFitter(rectTransformToRefresh.Get(), sizeFitterToRefresh.Get());
}

void BaseEditProfileUI::OnInputFieldChanged(const std::string& text) {
  // A negative limit counts as 0, as the cast would make a huge number of it. With a limit of 5
  // and no blanks taken, "ab cdefg" becomes "abcde" and the count reads 5/5. With the default
  // limit of 0 nothing is kept.
  const auto kept = engine::PartInUnits(TakesBlanks() ? text : WithoutBlanks(text), 0,
                                        static_cast<std::size_t>(std::max(lengthLimit, 0)));
  inputField->SetText(kept);
  lengthText->text = engine::Format("{0}/{1}", LengthOf(kept), lengthLimit);
  // Blanks are left out here even where they may be typed: "ab cd" fills 5 of the limit but counts
  // as 4 towards the least length.
  saveButton->interactable = LengthOf(WithoutBlanks(kept)) >= minLengthLimit;
}

}  // namespace zevrin::session::account
