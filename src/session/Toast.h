#pragma once
#include "ui/Notification.h"

namespace zevrin::session {

/// Tells the person in passing how something went, with a text from AppConstants.
void ShowToast(ui::NotificationType type, const char* key);

}  // namespace zevrin::session
