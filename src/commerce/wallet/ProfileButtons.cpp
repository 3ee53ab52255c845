/*
 * Repaints a two-state panel button and carries text between labels, the clipboard and an input
 * field. The copy button listens for clicks only while it is enabled; a click copies the label,
 * shows a mark and books its hiding.
 */
#include "commerce/wallet/ProfileButtons.h"

#include "engine/platform/Clipboard.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::commerce::wallet {

void MapPanelButtonUI::SetButton(bool isActive) {
  BasePanelButtonUI::SetButton(isActive);
  for (const auto& text : texts) text->color = GetColor(isActive);
  for (const auto& image : images) image->color = GetColor(isActive);
  if (imageOn) imageOn->SetActive(isActive);
  if (imageOff) imageOff->SetActive(!isActive);
}

void CopyTextButton::WhenEnabled() {
  // A reference set in the scene wins; an empty one is filled from the own object, and this must
  // come before the button is used.
  if (!_button) _button = Owner().Get<engine::Button>();
  if (!_text) _text = Owner().Get<engine::Label>();
  _button->OnClick.Add(this, &CopyTextButton::Copy);
}

void CopyTextButton::WhenDisabled() {
  if (_button) _button->OnClick.Remove(this, &CopyTextButton::Copy);
}

void CopyTextButton::Copy() {
  constexpr double kMarkSeconds = 1.5;
  engine::Clipboard::Set(_text->text);
  ShowMark(true);
  CallLater(&CopyTextButton::HideMark, kMarkSeconds);
}

void CopyTextButton::ShowMark(bool shown) {
  if (_copyText) _copyText->SetActive(shown);
}

void PasteTextButton::PasteTextFromBuffer() {
  _inputFieldToPasteText->SetText(engine::Clipboard::Get());
}

}  // namespace zevrin::commerce::wallet
