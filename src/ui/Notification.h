#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>
#include <string>

#include "engine/scene/Types.h"

namespace zevrin::ui {

enum class NotificationType { Success, Failed };
BOOST_DESCRIBE_ENUM(NotificationType, Success, Failed)

/// Something that a person is told in passing.
struct Notification {
  NotificationType Type = NotificationType::Success;
  std::string KeyId;   // of the text, see AppConstants
  float Lifetime = 2;  // seconds
  std::string Value;   // stands in it for {0}
};
BOOST_DESCRIBE_STRUCT(Notification, (), (Type, KeyId, Lifetime, Value))

/// Where notifications come from, for the screens that show them.
class MapNotifications : public engine::Component {
 public:
  engine::Event<Notification> OnNewNotification;

  void Notify(const Notification& notification) { OnNewNotification.Raise(notification); }
};
BOOST_DESCRIBE_STRUCT(MapNotifications, (), (OnNewNotification, Notify))

}  // namespace zevrin::ui
