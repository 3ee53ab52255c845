#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/LocalizedText.h"
#include "ui/Notification.h"

namespace zevrin::ui {

/// One notification on the screen.
class NotificationUI : public engine::Component {
 public:
  engine::Ref<engine::LocalizedText> localizeStringEvent;  // of the table that has the texts
  engine::Ref<engine::Image> iconImg;
  engine::Ref<engine::Texture> failIcon;
  engine::Ref<engine::Texture> successIcon;
  engine::Ref<engine::Image> colorLabel;
  engine::Color successColor{0, 1, 0, 1};
  engine::Color failedColor{1, 0, 0, 1};

  void Setup(NotificationType type, const std::string& keyId);
};
BOOST_DESCRIBE_STRUCT(NotificationUI, (),
                      (localizeStringEvent, iconImg, failIcon, successIcon, colorLabel,
                       successColor, failedColor, Setup))

/// Shows notifications one below the other, each for its own time: at the window's upper edge, or
/// below what lies there.
class NotificationsPanelUI : public engine::Component {
 public:
  engine::Ref<engine::Transform> notifHolder;
  engine::Ref<NotificationUI> testPrefab;

  void Notify(const Notification& notification);

 protected:
  void EachFrameLate() override;
};
BOOST_DESCRIBE_STRUCT(NotificationsPanelUI, (), (notifHolder, testPrefab, Notify))

}  // namespace zevrin::ui
