/*
 * Numbers the buttons found at creation as tabs and keeps one of them looking selected. A click on
 * another tab goes to Select, which stores the number and tells the tabs, and then to Invoke,
 * which raises the tab's event. Sprites change in EachFrame, which compares selectedBtn with the
 * button shown last, so a number written straight into the field shows too.
 */
#include "ui/widgets/TabbedMenu.h"

#include "engine/core/Console.h"
#include "ui/ClickRelay.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

using namespace engine;

namespace {

Image& ImageOf(const Button& button) {
  // A missing graphic, or one that is no Image, leads to the Image beside the button.
  auto* chosen = dynamic_cast<Image*>(button.graphic.Get());
  return chosen ? *chosen : Beside<Image>(button);
}

}  // namespace

void TabbedMenu::WhenCreated() {
  for (Button* button : Owner().GetAllDownwards<Button>()) {
    ClickRelay::Add(*button, this,
                    [this, n = static_cast<int>(buttons_.size())] { OnClickEvent(n); });
    buttons_.push_back(button);
  }
}

void TabbedMenu::OnClickEvent(int n) {
  if (n != selectedBtn) SelectAndInvoke(n);
}

void TabbedMenu::Select(int n) {
  if (std::exchange(selectedBtn, n) == n) return;
  LogInfo("Select " + ToText(n) + ' ' + ToText(useHighlatedSprite));
  int i = 0;
  for (const auto& button : buttons_) button->Owner().Send("OnTabSelect", {i++ == n});
}

void TabbedMenu::SelectAndInvoke(int n) {
  Select(n);
  // Runs even if Select found nothing to change; OnClickEvent is what filters out repeats.
  Invoke(n);
}

void TabbedMenu::Invoke(int n) {
  if (n >= 0 && n < std::ssize(buttonEvents)) buttonEvents[static_cast<std::size_t>(n)].Raise();
}

void TabbedMenu::EachFrame() {
  // A number without a tab leaves the last look in place.
  if (selectedBtn < 0 || selectedBtn >= std::ssize(buttons_)) return;
  const auto selected = buttons_[static_cast<std::size_t>(selectedBtn)];
  // Empty at first, so the first frame paints the initial tab and has none to put back.
  const auto before = std::exchange(activated_, selected);
  if (before == selected) return;
  if (before) ImageOf(*before).sprite = before->disabledSprite;
  ImageOf(*selected).sprite =
      useHighlatedSprite ? selected->highlightedSprite : selected->pressedSprite;
}

void ButtonUtility::Invoke() {
  Beside<Button>(*this).OnClick.Raise();
}

void ButtonUtility::SetButtonInInteractable(bool inactive) {
  Beside<Button>(*this).interactable = !inactive;
}

}  // namespace zevrin::ui::widgets
