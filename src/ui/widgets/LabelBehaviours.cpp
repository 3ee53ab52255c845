/*
 * Small helpers around labels and text fields: they fit a rectangle to its text, open clicked
 * links, pass on submitted text, set fonts and fill a message. Most look up the label or field on
 * their own object when they need it and keep no copy of its text.
 */
#include "ui/widgets/LabelBehaviours.h"

#include "engine/platform/Pages.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

using engine::InputField;
using engine::Label;

void TextRectResizeHelper::EachFrame() {
  const auto& label = Beside<Label>(*this);
  // The padding is the total and not per side: a text 120 wide gets 130.
  if (controlWidth) label.GetRect().SetWidth(label.PreferredWidth() + padding);
  if (controlHeight) label.GetRect().SetHeight(label.PreferredHeight() + padding);
}

void TMProUGUIHyperlink::OnPointerClick(const engine::PointerEvent& event) {
  const Label& label = textComponent ? *textComponent : Beside<Label>(*this);
  if (const auto link = label.LinkAt(event.position, event.camera.Get())) engine::OpenPage(*link);
}

void TMProOnSubmit::WhenEnabled() {
  Beside<InputField>(*this).OnSubmit.Add(this, &TMProOnSubmit::Submit);
}

void TMProOnSubmit::WhenDisabled() {
  // The field may be missing by now, which is no error here, unlike in WhenEnabled().
  if (auto* field = Owner().Get<InputField>()) field->OnSubmit.Remove(this, &TMProOnSubmit::Submit);
}

void TMProOnSubmit::RaiseOnSubmitEvent() {
  // Goes straight to Submit(), so other listeners of the field's own OnSubmit hear nothing.
  Submit(Beside<InputField>(*this).Text());
}

void TMProOnSubmit::Submit(std::string text) {
  onSubmit.Raise(std::move(text));
  // Raised last, so a listener here can clear the field after the text has been passed on.
  onAfterSubmit.Raise();
}

void RoomsInputFieldTextFontSetter::WhenCreated() {
  for (const auto& field : inputFields) {
    field->label->font = font;
    // A placeholder that is not a label is left as it is.
    if (auto* hint = dynamic_cast<Label*>(field->placeholder.Get())) hint->font = font;
  }
}

void ChatBubble::SetBubble(const std::string& role, const std::string&, const std::string& text,
                           bool hidden) {
  // The texts are set even for a hidden bubble, so SetHidden(false) is enough to show it later.
  textName->text = role;
  textData->text = text;
  SetHidden(hidden);
}

void ChatBubble::SetHidden(bool hidden) {
  isHidden_ = hidden;
  Owner().SetActive(!hidden);
}

}  // namespace zevrin::ui::widgets
