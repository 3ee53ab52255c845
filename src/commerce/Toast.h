#pragma once
#include "ui/Notification.h"

namespace zevrin::commerce {

/// Tells people how a purchase went, with a text from AppConstants.
void ShowToast(ui::NotificationType type, const char* key);

/// Why a purchase has failed: the backend refuses it when the balance is too low. After any other
/// error nobody knows whether it was made.
void TellOfFailedPurchase(const std::string& error);

}  // namespace zevrin::commerce
