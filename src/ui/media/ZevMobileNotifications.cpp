/*
 * Schedules phone notifications through a manager, for a time that is set before the text.
 * SetDelayTime stores the time, and SetNotificationBody then schedules its text for it.
 * CreateHarvestNotification clears what was there, sets three days and hands a localized entry to
 * the string event. IAppHarvestNotification reaches the component through the shared Instance.
 */
#include "ui/media/ZevMobileNotifications.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "ui/AppConstants.h"

namespace zevrin::ui::media {

using namespace engine;

void ZevMobileNotifications::WhenCreated() {
  Instance = this;
  StartRoutine(_notificationManager->Initialize(
      {"mainChannel", "Main Mobile Channel", "Mobile notifications main channel"}));
}

void ZevMobileNotifications::SetNotificationBody(const std::string& body) {
  _notificationBody = body;
  // A default DateTime means that no delay has been set yet, so the body is only stored.
  if (_notificationTime == DateTime()) return;  // as when a scene or a copy sets it
  CreateMobilePushNotification("Zevrin " + FormatDate(_notificationTime, "HH:mm"), body,
                               _notificationTime, "icon_0");
}

void ZevMobileNotifications::SetDelayTime(int min, int hour, int day) {
  using namespace std::chrono;
  const minutes delay = minutes(min) + hours(hour) + days(day);
  // A hundred chrono years are 36524.25 days, so 36524 days pass and 36525 throw. Throwing comes
  // before the assignment, so the earlier time stays.
  if (abs(delay) > years(100)) throw std::out_of_range("Nobody waits so long for a notification");
  _notificationTime = DateTime(Clock::Utc()).ToLocal() + delay;
}

void ZevMobileNotifications::CreateHarvestNotification() {
  // Clearing comes first; after the text is set it could take the new notification too.
  _notificationManager->DismissAllNotifications();
  _notificationManager->CancelAllNotifications();
  // The time must stand before the text goes out, as SetNotificationBody reads it.
  SetDelayTime(0, 0, 3);
  _localizedText.entry = AppConstants::HarvestNotif;
  _stringEvent->SetText(_localizedText);
}

void ZevMobileNotifications::CreateMobilePushNotification(const std::string& title,
                                                          const std::string& body,
                                                          const DateTime& time,
                                                          const std::string& largeId) {
  auto notification = _notificationManager->CreateNotification();
  if (!notification) {
    LogInfo("Notification is null");
    return;
  }
  *notification = {
      .title = title, .body = body, .deliveryTime = time, .largeIcon = largeId, .autoCancel = true};
  _notificationManager->ScheduleNotification(*notification);
  // The fixed culture keeps month names in the log the same whatever the device's language.
  LogInfo("Notification with Title: " + title + " and Body: " + body + " sceduled on " +
          FormatDate(time, "dd MMM yyyy, H:mm", Culture::Of("en-US")));
}

void IAppHarvestNotification::CreateHarvestNotification() {
  // Does nothing while there is no instance.
  if (const auto& instance = ZevMobileNotifications::Instance)
    instance->CreateHarvestNotification();
}

}  // namespace zevrin::ui::media
