/*
 * Marks one button of a group through the animators. Clicks, SelectN and HighlightN all end in
 * Mark, which sets the flag anew on the whole list, so the marked button isn't stored anywhere.
 */
#include "ui/widgets/TabGroup.h"

#include "engine/animation/Animator.h"
#include "engine/core/Console.h"
#include "ui/ClickRelay.h"

namespace zevrin::ui::widgets {

using engine::Button;
using engine::Ref;

void TabGroup::Initialize() {
  // The start and GetActiveButtons both come here, and the first one attaches the relays. They go
  // to the buttons listed at that moment.
  if (std::exchange(isInitialized_, true)) return;
  for (const auto& button : buttons) {
    if (button) {
      ClickRelay::Add(*button, this, [this, button] { Mark(button.Get()); });
    } else {
      engine::LogWarning("[TabGroup] button is null", this);
    }
  }
}

std::vector<Ref<Button>> TabGroup::GetActiveButtons() {
  Initialize();
  std::vector<Ref<Button>> active;
  for (const auto& button : buttons) {
    if (button && button->Owner().IsActive() && button->interactable) active.push_back(button);
  }
  return active;
}

void TabGroup::SelectN(int N) {
  if (N < 0) return engine::LogWarning("SelectN < 0");
  // Throws before anything is marked.
  Button& button = *buttons.at(static_cast<std::size_t>(N));
  // Marks by itself, so it works before Initialize has attached the relays.
  Mark(&button);
  button.OnClick.Raise();
}

void TabGroup::HighlightN(int N) {
  if (N < 0) return engine::LogWarning("HighlightN < 0");
  // No listed button equals nullptr, so Mark then clears the flag on all animators.
  Mark(N < std::ssize(buttons) ? buttons[static_cast<std::size_t>(N)].Get() : nullptr);
}

void TabGroup::FindChildrenButtons() {
  const auto found = Owner().GetAllDownwards<Button>();
  buttons.assign(found.begin(), found.end());
}

void TabGroup::Mark(const Button* marked) {
  for (const auto& button : buttons) {
    auto* animator = button ? button->Owner().Get<engine::Animator>() : nullptr;
    if (animator) animator->SetBool("IsSelected", button.Get() == marked);
  }
}

}  // namespace zevrin::ui::widgets
