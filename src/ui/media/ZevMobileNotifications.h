#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/ui/LocalizedText.h"
#include "ui/media/NotificationsManager.h"

namespace zevrin::ui::media {

/// Reminds the user, days later, that his batteries have energy to harvest.
class ZevMobileNotifications : public engine::Component {
 public:
  inline static engine::Ref<ZevMobileNotifications> Instance;  // the latest

  engine::Ref<NotificationsManager> _notificationManager;
  engine::LocalizedString _localizedText;
  /// Makes the reminder's text. The scene leads what it says to NotificationBody.
  engine::Ref<engine::LocalizedText> _stringEvent;

  /// Setting it schedules a notification, for when SetDelayTime() has said.
  const std::string& NotificationBody() const { return _notificationBody; }
  void SetNotificationBody(const std::string& body);
  void SetDelayTime(int min, int hour, int day);

  /// In three days, and in place of all others.
  void CreateHarvestNotification();
  void CreateMobilePushNotification(const std::string& title, const std::string& body,
                                    const engine::DateTime& time, const std::string& largeId);

 protected:
  void WhenCreated() override;

 private:
  std::string _notificationBody;
  engine::DateTime _notificationTime;  // local
};
BOOST_DESCRIBE_STRUCT(ZevMobileNotifications, (),
                      (_notificationManager, _localizedText, _stringEvent, SetDelayTime,
                       CreateHarvestNotification))

/// How the battery program asks for the reminder. Where no scene has notifications there is none.
class IAppHarvestNotification {
 public:
  static void CreateHarvestNotification();

  /// Only if the program's answer says that there is energy in the active batteries.
  template <class BatteriesResponse>
  static void CreateHarvestNotification(const BatteriesResponse& response) {
    if (response.data.data.active.units > 0) CreateHarvestNotification();
  }
};

}  // namespace zevrin::ui::media
