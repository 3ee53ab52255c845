/*
 * Switches sets of objects on and off together, by a call, by the index of a group or by the size
 * of the window.
 */
#include "ui/widgets/Groups.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "engine/ui/Canvas.h"

namespace zevrin::ui::widgets {

void GameObjectsGroupHelper::SetActive(bool isActive) {
  for (const auto& object : objects) object->SetActive(isActive);
}

void FoldAway::Fit() {
  const engine::Vector2 window =
      engine::Ref(Owner().GetUpwards<engine::Canvas>())->GetRect().Size();
  const bool isSmall = std::min(window.x, window.y) < smallest;
  // Acts only on a change, or Toggle() would be undone in the next frame. The empty start makes
  // the first call count. A window of 800 x 500 is small when the limit is 600.
  if (std::exchange(isSmall_, isSmall) == isSmall) return;
  part->SetActive(!isSmall);
  button->SetActive(isSmall);
}

void GroupUI::SetActive(bool isActive) {
  if (!canvasGroup) canvasGroup = Owner().Get<engine::CanvasGroup>();
  canvasGroup->Show(isActive);
  for (const auto& object : objToActivate) object->SetActive(isActive);
}

void BaseGroupsUI::ShowGroup(int index) {
  if (index < 0 || index >= std::ssize(groups)) {
    return engine::LogError(engine::Format(
        "[BaseGroupsUI] You try to show group with index out of array count! index:{0} count:{1}",
        index, groups.size()));
  }
  // All are hidden before one is shown, so an object that belongs to several groups ends up
  // visible.
  for (const auto& group : groups) group->SetActive(false);
  groups[static_cast<std::size_t>(index)]->SetActive(true);
}

}  // namespace zevrin::ui::widgets
