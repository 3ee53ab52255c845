#pragma once
#include <boost/describe/class.hpp>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/text/DateTime.h"

namespace zevrin::ui::media {

struct NotificationChannel {
  std::string id;
  std::string name;
  std::string description;
};

struct LocalNotification {
  std::string title;
  std::string body;
  engine::DateTime deliveryTime;
  std::string largeIcon;
  bool autoCancel = false;  // a tap dismisses it
};
BOOST_DESCRIBE_STRUCT(LocalNotification, (), (title, body, deliveryTime, largeIcon, autoCancel))

/// Stands in for a phone's notifications, as a desktop wakes no program that has ended. They are
/// kept in the preferences, and the scene shows them, one at a time, from when they are due or from
/// the next start after that.
class NotificationsManager : public engine::Component {
 public:
  engine::Event<std::string> OnTitle;
  engine::Event<std::string> OnBody;
  engine::Event<bool> OnShown;  // whether there is one to be seen; after its texts

  /// Takes up what earlier runs have left in the channel, and delivers for as long as it runs.
  engine::Routine Initialize(NotificationChannel channel);

  /// None before it is initialised.
  std::optional<LocalNotification> CreateNotification() const;
  /// It replaces one with the same title and time.
  void ScheduleNotification(LocalNotification notification);
  /// Those that are still to come; those that are due.
  void CancelAllNotifications();
  void DismissAllNotifications();

  /// For whoever shows one: the user has tapped it.
  void Tap();

  /// The earliest first, with times in UTC.
  const std::vector<LocalNotification>& All() const { return all_; }

 private:
  void Changed();
  void ShowDue();

  std::string key_;  // in the preferences
  std::vector<LocalNotification> all_;
  bool isShown_ = false;
};
BOOST_DESCRIBE_STRUCT(NotificationsManager, (),
                      (OnTitle, OnBody, OnShown, CancelAllNotifications, DismissAllNotifications,
                       Tap))

}  // namespace zevrin::ui::media
