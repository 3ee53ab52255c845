/*
 * Keeps a sorted list of notifications, saves it in the preferences and shows the first one once
 * it is due. Initialize loads the list and then looks once a second, while the methods that alter
 * the list end in Changed, which saves and calls ShowDue. The list must stay sorted by UTC time,
 * since only its front is examined.
 */
#include "ui/media/NotificationsManager.h"

#include <algorithm>

#include "engine/core/Guard.h"
#include "engine/json/JsonForm.h"
#include "engine/json/TextForms.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Preferences.h"

namespace zevrin::ui::media {

using namespace engine;

namespace {

bool IsDue(const LocalNotification& notification) {
  return notification.deliveryTime <= DateTime(Clock::Utc());
}

}  // namespace

Routine NotificationsManager::Initialize(NotificationChannel channel) {
  key_ = "Notifications." + channel.id;
  Guarded("Reading the notifications", this,
          [this] { FromJson(ParseJson(Preferences::Text(key_, "[]")), all_); });
  for (auto& notification : all_) notification.deliveryTime = notification.deliveryTime.ToUtc();
  while (true) {
    co_await RealDelay(1);
    // Skipped while one is shown, or its texts would be raised again each second.
    if (!isShown_) ShowDue();
  }
}

std::optional<LocalNotification> NotificationsManager::CreateNotification() const {
  if (key_.empty()) return std::nullopt;
  return LocalNotification();
}

void NotificationsManager::ScheduleNotification(LocalNotification notification) {
  notification.deliveryTime = notification.deliveryTime.ToUtc();
  std::erase_if(all_, [&](const LocalNotification& other) {
    return other.title == notification.title && other.deliveryTime == notification.deliveryTime;
  });
  all_.push_back(std::move(notification));
  // Stable, so those with equal times keep the order in which they were scheduled.
  std::ranges::stable_sort(all_, {}, &LocalNotification::deliveryTime);
  Changed();
}

void NotificationsManager::CancelAllNotifications() {
  if (std::erase_if(all_, std::not_fn(IsDue)) > 0) Changed();
}

void NotificationsManager::DismissAllNotifications() {
  if (std::erase_if(all_, IsDue) > 0) Changed();
}

void NotificationsManager::Tap() {
  // The front is the one shown, and isShown_ is set only when the list isn't empty.
  if (!isShown_ || !all_.front().autoCancel) return;
  all_.erase(all_.begin());
  Changed();
}

void NotificationsManager::Changed() {
  Preferences::Set(key_, WriteJson(ToJson(all_)));
  Preferences::Save();
  ShowDue();
}

void NotificationsManager::ShowDue() {
  const bool wasShown = std::exchange(isShown_, !all_.empty() && IsDue(all_.front()));
  if (isShown_) {
    // A copy, since a listener may call Tap and so erase the front between the two events.
    const LocalNotification first = all_.front();
    OnTitle.Raise(first.title);
    OnBody.Raise(first.body);
  }
  // When one that is due follows another, only the texts change and this stays silent.
  if (isShown_ != wasShown) OnShown.Raise(isShown_);
}

}  // namespace zevrin::ui::media
