/*
 * Puts up a copy of a prefab for each notification and keeps their holder clear of other things at
 * the top of the window. Notify fills the copy and sets when it is destroyed. EachFrameLate
 * measures the holder afresh each time and moves it through the area of its PanelFitter.
 */
#include "ui/NotificationUI.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/ui/AreasOnScreen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/PanelFitter.h"
#include "ui/Extensions.h"

namespace zevrin::ui {

void NotificationUI::Setup(NotificationType type, const std::string& keyId) {
  const bool isSuccess = type == NotificationType::Success;
  colorLabel->color = isSuccess ? successColor : failedColor;
  iconImg->sprite = isSuccess ? successIcon : failIcon;
  localizeStringEvent->SetEntry(keyId);
}

void NotificationsPanelUI::Notify(const Notification& notification) {
  auto& toast = InstantiateAsGameObject(testPrefab->Owner(), {.Parent = notifHolder});
  auto& shown = toast.Need<NotificationUI>();
  shown.localizeStringEvent->text.arguments = {notification.Value};
  shown.Setup(notification.Type, notification.KeyId);
  engine::Destroy(&toast, notification.Lifetime);
  engine::LogInfo("[NotificationsPanelUI] - Notify call! by CreateNewNotification instance", this);
}

void NotificationsPanelUI::EachFrameLate() {
  using engine::Rect;
  auto* place = notifHolder ? notifHolder->Owner().Get<engine::PanelFitter>() : nullptr;
  if (!place || notifHolder->Children().empty()) return;
  auto& canvas = *notifHolder->Owner().GetUpwards<engine::Canvas>();
  // The last frame's area has to go before measuring, or each shift would be added to the one
  // before.
  place->area.reset();
  engine::RebuildLayout(canvas.GetRect());
  const Rect window = AreaOnScreen(canvas.GetRect());
  const Rect highest = AreaOnScreen(notifHolder->Owner().Need<engine::RectTransform>());

  auto others = AreasOnScreen(&canvas);
  std::erase_if(others, [&](const Rect& area) {
    return area.width >= window.width && area.height >= window.height;
  });
  // From the top down one pass is enough: what has been passed can't be hit again by moving lower.
  std::ranges::sort(others, std::ranges::greater(), [](const Rect& area) { return area.Max().y; });
  const float gap = window.Max().y - highest.Max().y;
  Rect free = highest;
  for (const Rect& area : others) {
    // With a gap of 10 and a height of 100, an obstacle whose lower edge is at 900 puts free.y at
    // 790.
    if (area.Overlaps(free)) free.y = area.y - gap - free.height;
  }
  if (free.y < 0) return;  // nowhere
  // Screen units per canvas unit: a window 1080 high over a canvas of 540 gives 2, so a shift of
  // 100 takes 50 off the height.
  const float unit = window.height / canvas.GetRect().Size().y;
  place->area = canvas.GetRect().LocalRect();
  place->area->height -= (highest.y - free.y) / unit;
}

}  // namespace zevrin::ui
