#include "ui/NotificationUI.h"

#include "engine/core/Console.h"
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
  toast.Need<NotificationUI>().Setup(notification.Type, notification.KeyId);
  engine::Destroy(&toast, notification.Lifetime);
  engine::LogInfo("[NotificationsPanelUI] - Notify call! by CreateNewNotification instance", this);
}

}  // namespace zevrin::ui
