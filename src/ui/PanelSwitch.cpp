/*
 * Pairs panels with buttons and keeps at most one pair switched on. WhenCreated gives each button
 * a relay that knows its index, so clicks and direct calls meet in SetGroup, which switches the
 * current pair off before the new one on. currIndex_ stays -1 until the first valid choice.
 */
#include "ui/PanelSwitch.h"

#include "engine/core/Console.h"
#include "ui/ClickRelay.h"

namespace zevrin::ui {

void PanelSwitchButtonUI::SetButton(bool isActive) {
  BasePanelButtonUI::SetButton(isActive);
  for (const auto& text : texts) text->color = isActive ? textEnableColor : textDisabledColor;
  for (const auto& image : images) image->color = isActive ? imageEnableColor : imageDisabledColor;
  if (objectOn) objectOn->SetActive(isActive);
  if (objectOff) objectOff->SetActive(!isActive);
}

void PanelSwitch::WhenCreated() {
  if (panels.empty()) return;
  for (int i = 0; i < std::ssize(panels); ++i) {
    engine::Button& button = *panels[static_cast<std::size_t>(i)].Button->Button();
    button.OnClick.RemoveAll();
    ClickRelay::Add(button, this, [this, i] { SetGroup(i); });
    // SetGroup hides only the pair at currIndex_, so panels that the scene left open must be
    // closed here.
    Show(i, false);
  }
  SetGroup(awakeGroupIndex);
}

void PanelSwitch::SetGroup(int index) {
  if (index < 0 || index >= std::ssize(panels)) {
    return engine::LogError("PanelSwitch: SetGroup index - out of bounds!");
  }
  if (currIndex_ != -1) Show(currIndex_, false);
  currIndex_ = index;
  Show(index, true);
}

void PanelSwitch::Show(int index, bool shown) {
  const PanelSwithGroup group = panels.at(static_cast<std::size_t>(index));
  if (group.Panel) group.Panel->SetPanel(shown);  // the others outlive it
  if (group.Button) group.Button->SetButton(shown);
}

}  // namespace zevrin::ui
